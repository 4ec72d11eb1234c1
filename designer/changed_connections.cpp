#include "designer/changed_connections.h"

#include <algorithm>

#include "designeragent/items/date_periods.h"

void followConnection(UniverseDocument& document, const std::vector<reporting::NamedConnection>& former,
                      const reporting::ConnectionList& present) {
    const reporting::UniverseDefinition& definition = document.Universe().Definition();
    reporting::ConnectionText text(definition.connectionText);
    text.CompletePath(document.Folder());
    // Another universe's connection may have the same name.
    auto used = std::ranges::find_if(former, [&](const reporting::NamedConnection& connection) {
        return connection.kind == reporting::ConnectionKind::own &&
               connection.name == definition.connectionName &&
               reporting::wholeConnection(connection.text).Text() == text.Text();
    });
    const reporting::NamedConnection* changed = present.Find(definition.connectionName);
    if (document.isReadOnly || used == former.end()) return;
    if (!changed || changed->kind != reporting::ConnectionKind::own) return;
    if (changed->text == used->text && changed->parameters == used->parameters) return;
    const bool isTextChanged = reporting::wholeConnection(changed->text).Text() != text.Text();
    const std::string name = definition.connectionName, formerText = definition.connectionText;
    document.RunBeside("Change Connection", [&](reporting::Universe& universe) {
        universe.ModifyDefinition([&](reporting::UniverseDefinition& values) {
            if (values.connectionName != name || values.connectionText != formerText) return;
            // A path that counts from the universe's folder stays so.
            if (isTextChanged) values.connectionText = changed->text;
            values.connectionParameters = changed->parameters;
        });
        if (isTextChanged) rewritePeriods(universe);
        return true;
    });
}
