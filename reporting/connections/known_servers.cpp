/*
 * Decides whether a universe's connection may be opened, by comparing it with the stored
 * connections, and adds it to them on request. The list is read afresh at each check, so a
 * connection that keepServer has just stored counts at once.
 */
#include "reporting/connections/known_servers.h"

#include <algorithm>
#include <array>

#include "platform/letter_case.h"
#include "platform/text.h"
#include "reporting/connections/connection_list.h"
#include "reporting/databases/database_product.h"
#include "reporting/databases/installed_drivers.h"
#include "reporting/universe/names.h"

namespace reporting {

// Other attributes can load libraries or write files.
static bool merelyNamesFile(const ConnectionText& text) {
    constexpr auto harmless = std::to_array<std::string_view>({"DRIVER", "DATABASE", "TIMEOUT"});
    // Both conditions are needed: a database file with a further attribute, such as UID, has to be
    // among the user's connections like a server.
    return productNamed(text.Get("DRIVER")).place == DataPlace::file &&
           std::ranges::all_of(text.Attributes(), [&](const auto& attribute) {
               return platform::isOneOfNoCase(attribute.first, harmless);
           });
}

bool isKnownServer(const UniverseDefinition& universe) {
    ConnectionText text = wholeConnection(universe.connectionText);
    // The stored texts have no password, so it must not take part in the comparison.
    text.TakePassword();
    if (text.Attributes().empty() || merelyNamesFile(text)) return true;
    const ConnectionList connections;
    return std::ranges::any_of(connections.All(), [&](const NamedConnection& own) {
        return wholeConnection(own.text).SaysTheSameAs(text);
    });
}

void requireKnownServer(const UniverseDefinition& universe) {
    if (isKnownServer(universe)) return;
    throw DatabaseError(
        "The universe's connection isn't among yours, so the database wasn't asked. If you trust it, run "
        "plinth "
        "with --check and the universe, which asks for the password, or make it yours with Edit > "
        "Connections: " +
        universe.connectionText);
}

void keepServer(const UniverseDefinition& universe) {
    constexpr std::size_t longestConnectionName = 60;
    ConnectionList connections;
    NamedConnection own = connectionOf(universe);
    if (own.name.empty()) own.name = placeOf(ConnectionText(own.text));
    // The name is shortened before a free one is sought. The other way round, the cut could make
    // it equal to a name in use.
    own.name = freeNameLike(platform::onOneLine(own.name, longestConnectionName),
                            [&](const std::string& name) { return connections.Find(name) != nullptr; });
    connections.Store("", own);
}

}  // namespace reporting
