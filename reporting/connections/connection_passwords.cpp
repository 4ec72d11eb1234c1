#include "reporting/connections/connection_passwords.h"

#include "platform/text.h"
#include "reporting/connections/connection_list.h"
#include "reporting/connections/text_author.h"
#include "reporting/databases/connection_text.h"
#include "reporting/databases/foreign_text.h"
#include "reporting/databases/installed_drivers.h"
#include "reporting/files/universe_file.h"

namespace reporting {

namespace {

// Whether the connection has a user, and isn't refused as it stands.
bool sendsTypedPassword(const ConnectionText& connection) {
    if (connection.Get("UID").empty()) return false;
    return authorOf(connection.Text(), "") == TextAuthor::user ||
           objectionToForeignText(connection, driverOf(connection)).empty();
}

}  // namespace

UniverseDefinition definitionForPassword(const UniverseFile& universe) {
    UniverseDefinition definition = universe.Universe().Definition();
    const ConnectionText whole = wholeConnection(definition.connectionText, universe.Folder());
    if (!whole.DatabaseFile().empty()) definition.connectionText = whole.Text();
    return definition;
}

std::string keptPassword(const UniverseDefinition& universe) {
    const ConnectionList connections;
    const ConnectionText text(universe.connectionText);
    std::string kept;
    for (const NamedConnection& connection : connections.All()) {
        if (connection.password.empty() || !ConnectionText(connection.text).SaysTheSameAs(text)) continue;
        if (connection.name == universe.connectionName) return connection.password;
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
    const std::string source = connection.Get("DSN");
    const auto [server, port] = serverAddressOf(connection, connection.Get("DRIVER"));
    std::string place = !source.empty() ? "data source " + source : server.empty() ? "localhost" : server;
    if (source.empty() && !port.empty()) place += ", port " + port;
    return "Password for " + place + "\nUser " + platform::onOneLine(connection.Get("UID"), longestName) +
           ", connection " + platform::onOneLine(universe.connectionName, longestName);
}

std::optional<std::string> passwordFor(const UniverseDefinition& universe,
                                       const std::function<std::optional<std::string>()>& ask) {
    std::string kept = keptPassword(universe);
    if (!kept.empty() || !sendsTypedPassword(ConnectionText(universe.connectionText))) return kept;
    auto given = givenPasswords().find(universe.connectionText);
    if (given != givenPasswords().end()) return given->second;
    std::optional<std::string> password = ask();
    if (password) givenPasswords()[universe.connectionText] = *password;
    return password;
}

}  // namespace reporting
