#include "designer/changed_connections.h"

using reporting::NamedConnection;
using reporting::wholeConnection;

static bool isSame(const NamedConnection& one, const NamedConnection& other) {
    return one.name == other.name && wholeConnection(one.text).SaysTheSameAs(wholeConnection(other.text));
}

void followConnection(UniverseDocument& document, const std::vector<reporting::ChangedConnection>& changes) {
    if (document.isReadOnly) return;
    NamedConnection present = reporting::connectionOf(document.Universe().Definition());
    present.text = wholeConnection(present.text, document.Folder()).Text();
    NamedConnection followed = present;
    for (const auto& [former, later] : changes) {
        if (!isSame(former, followed)) continue;  // another universe's connection may have the same name
        followed.name = later.name;
        followed.text = later.text;
        if (former.parameters != later.parameters) followed.parameters = later.parameters;
    }
    if (isSame(followed, present) && followed.parameters == present.parameters) return;
    const bool isTextChanged = !wholeConnection(followed.text).SaysTheSameAs(wholeConnection(present.text));
    const std::string formerText = document.Universe().Definition().connectionText;
    document.Run("Change Connection", [&](reporting::Universe& universe) {
        universe.ModifyDefinition([&](reporting::UniverseDefinition& values) {
            if (values.connectionName != present.name || values.connectionText != formerText) return;
            values.connectionName = followed.name;
            // A path that counts from the universe's folder stays so.
            if (isTextChanged) values.connectionText = followed.text;
            values.connectionParameters = followed.parameters;
        });
        return true;
    });
}
