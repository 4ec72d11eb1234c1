#include "reporting/connections/connection_passwords.h"

#include "reporting/connections/connection_list.h"
#include "reporting/databases/connection_text.h"

namespace reporting {

std::string keptPassword(const UniverseDefinition& universe) {
    const ConnectionList connections;
    const NamedConnection* known = connections.Find(universe.connectionName);
    return known && known->text == universe.connectionText ? known->password : "";
}

std::map<std::string, std::string>& givenPasswords() {
    static std::map<std::string, std::string> passwords;
    return passwords;
}

std::string questionForPassword(const UniverseDefinition& universe) {
    ConnectionText connection(universe.connectionText);
    std::string question =
        "Password of " + connection.Get("UID") + " for the connection " + universe.connectionName;
    return connection.Server().empty() ? question : question + ", at " + connection.Server();
}

std::optional<std::string> passwordFor(const UniverseDefinition& universe,
                                       const std::function<std::optional<std::string>()>& ask) {
    std::string kept = keptPassword(universe);
    bool hasUser = !ConnectionText(universe.connectionText).Get("UID").empty();
    if (!kept.empty() || !hasUser) return kept;
    auto given = givenPasswords().find(universe.connectionText);
    if (given != givenPasswords().end()) return given->second;
    std::optional<std::string> password = ask();
    if (password) givenPasswords()[universe.connectionText] = *password;
    return password;
}

}  // namespace reporting
