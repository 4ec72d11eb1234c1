#include "designer/changed_connections.h"

#include <algorithm>

void followConnection(UniverseDocument& document, const std::vector<dac::NamedConnection>& former,
                      const dac::ConnectionList& present) {
    const mavik::UniverseDefinition& definition = document.Universe().Definition();
    mavik::ConnectionText text(definition.connectionText);
    text.CompletePath(document.Folder());
    // Another universe's connection may have the same name.
    auto used = std::ranges::find_if(former, [&](const dac::NamedConnection& connection) {
        return connection.kind == dac::ConnectionKind::own && connection.name == definition.connectionName &&
               connection.text == text.Text();
    });
    const dac::NamedConnection* changed = present.Find(definition.connectionName);
    if (document.isReadOnly || used == former.end()) return;
    if (!changed || changed->kind != dac::ConnectionKind::own) return;
    if (changed->text == used->text && changed->parameters == used->parameters) return;
    document.Run("Change Connection", [&](mavik::Universe& universe) {
        universe.ModifyDefinition([&](mavik::UniverseDefinition& values) {
            // A path that counts from the universe's folder stays so.
            if (changed->text != used->text) values.connectionText = changed->text;
            values.connectionParameters = changed->parameters;
        });
        return true;
    });
}
