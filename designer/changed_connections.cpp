#include "designer/changed_connections.h"

using reporting::NamedConnection;
using reporting::wholeConnection;

static bool isSame(const NamedConnection& one, const NamedConnection& other) {
    return one.name == other.name && wholeConnection(one.text).SaysTheSameAs(wholeConnection(other.text));
}

void applyConnectionChanges(UniverseDocument& document,
                            const std::vector<reporting::ChangedConnection>& changes) {
    if (document.isReadOnly) return;
    NamedConnection present = reporting::connectionOf(document.Universe().Definition());
    present.text = wholeConnection(present.text, document.Folder()).Text();
    NamedConnection updated = present;
    for (const auto& [former, later] : changes) {
        if (!isSame(former, updated)) continue;  // another universe's connection may have the same name
        updated.name = later.name;
        updated.text = later.text;
        if (former.parameters != later.parameters) updated.parameters = later.parameters;
    }
    if (isSame(updated, present) && updated.parameters == present.parameters) return;
    const bool isTextChanged = !wholeConnection(updated.text).SaysTheSameAs(wholeConnection(present.text));
    const std::string formerText = document.Universe().Definition().connectionText;
    document.Run("Change Connection", [&](reporting::Universe& universe) {
        universe.ModifyDefinition([&](reporting::UniverseDefinition& values) {
            if (values.connectionName != present.name || values.connectionText != formerText) return;
            values.connectionName = updated.name;
            // An unchanged text keeps its relative paths.
            if (isTextChanged) values.connectionText = updated.text;
            values.connectionParameters = updated.parameters;
        });
    });
}
