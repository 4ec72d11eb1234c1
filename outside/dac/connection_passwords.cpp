/*
 * Finds the kept password of a universe's connection, and holds one map of passwords that its
 * callers share and may change.
 */
#include "outside/dac/connection_passwords.h"

#include "outside/dac/connection_list.h"

namespace dac {

std::string keptPassword(const mavik::UniverseDefinition& universe) {
    const ConnectionList connections;
    const NamedConnection* known = connections.Find(universe.connectionName);
    // A universe with a known connection name but another text gets an empty password.
    return known && known->text == universe.connectionText ? known->password : "";
}

std::map<std::string, std::string>& givenPasswords() {
    static std::map<std::string, std::string> passwords;
    return passwords;
}

}  // namespace dac
