/*
 * Finds the password for a universe's database, first among the stored connections, then among
 * those entered earlier in this run, and last by asking. passwordFor puts these steps in order.
 * For a server that isn't known it skips both stores, and an answer to the question makes the
 * connection one of the user's own. Entered passwords stay in one map that lives as long as the
 * program.
 */
#include "reporting/connections/connection_passwords.h"

#include <algorithm>
#include <array>

#include "platform/letter_case.h"
#include "platform/terminal.h"
#include "platform/text.h"
#include "reporting/connections/connection_list.h"
#include "reporting/connections/known_servers.h"
#include "reporting/databases/installed_drivers.h"

namespace reporting {

// Whether the question for the password shows all that the connection string does.
static bool isWhollyShown(const ConnectionText& connection) {
    constexpr std::size_t longestShown = 300;
    constexpr auto harmless = std::to_array<std::string_view>({"DRIVER", "DSN", "PORT", "DATABASE", "UID"});
    const auto others = std::ranges::count_if(connection.Attributes(), [&](const auto& attribute) {
        return !platform::isOneOfNoCase(attribute.first, harmless);
    });
    // Exactly one other attribute may stand beside the harmless ones if there is a server. DRIVER,
    // SERVER and UID give a count of 1 and pass; with a further OPTION it is 2, and the question
    // isn't asked.
    return connection.Text().size() <= longestShown && others == (connection.Server().empty() ? 0 : 1);
}

std::string keptPassword(const UniverseDefinition& universe) {
    const ConnectionList connections;
    const ConnectionText text(universe.connectionText);
    std::string kept;
    for (const NamedConnection& connection : connections.All()) {
        if (connection.password.empty() || !ConnectionText(connection.text).SaysTheSameAs(text)) continue;
        if (connection.name == universe.connectionName) return connection.password;
        // The first match with a password is only a fallback. The loop goes on, as a later
        // connection may have the universe's name too.
        if (kept.empty()) kept = connection.password;  // the user may have renamed it since
    }
    return kept;
}

std::map<std::string, std::string>& givenPasswords() {
    static std::map<std::string, std::string> passwords;
    return passwords;
}

std::string questionForPassword(const UniverseDefinition& universe) {
    constexpr std::size_t longestName = 60;
    const ConnectionText connection(universe.connectionText);
    const std::string user = platform::onOneLine(connection.Get("UID"), longestName);
    return "Password for " + platform::forTerminal(placeOf(connection)) + '\n' +
           (user.empty() ? "Connection " : "User " + user + ", connection ") +
           platform::onOneLine(universe.connectionName, longestName) +
           (isKnownServer(universe) ? ""
                                    : "\nThe connection came with the universe. An answer adds it to yours");
}

std::optional<std::string> passwordFor(const UniverseDefinition& universe,
                                       const std::function<std::optional<std::string>()>& ask) {
    const bool isKnown = isKnownServer(universe);
    if (isKnown) {
        std::string kept = keptPassword(universe);
        if (!kept.empty() || ConnectionText(universe.connectionText).Get("UID").empty()) return kept;
        // The key is the exact text, so the same connection in another spelling is asked for
        // again.
        auto given = givenPasswords().find(universe.connectionText);
        if (given != givenPasswords().end()) return given->second;
    } else if (!isWhollyShown(ConnectionText(universe.connectionText))) {
        return "";  // requireKnownServer refuses the connection
    }
    std::optional<std::string> password = ask();
    // An empty answer is remembered like any other, but a cancelled question isn't, so it comes
    // again. This precedes keepServer, which can throw when the file can't be written.
    if (password) givenPasswords()[universe.connectionText] = *password;
    if (password && !isKnown) keepServer(universe);
    return password;
}

}  // namespace reporting
