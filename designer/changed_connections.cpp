#include "designer/changed_connections.h"

#include <algorithm>

void followConnection(UniverseDocument& document, const std::vector<dac::NamedConnection>& former,
                      const dac::ConnectionList& present) {
    const mavik::UniverseDefinition& definition = document.Universe().Definition();
    auto used = std::ranges::find(former, definition.connectionName, &dac::NamedConnection::name);
    const dac::NamedConnection* changed = present.Find(definition.connectionName);
    if (document.isReadOnly || used == former.end() || !changed) return;
    if (used->text != definition.connectionText) return;  // another one that has the same name
    if (changed->text == used->text && changed->parameters == used->parameters) return;
    document.Run("Change Connection", [&](mavik::Universe& universe) {
        universe.ModifyDefinition([&](mavik::UniverseDefinition& values) {
            values.connectionText = changed->text;
            values.connectionParameters = changed->parameters;
        });
        return true;
    });
}
