#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>

#include "reporting/universe/universe_definition.h"

namespace reporting {

class UniverseFile;

// What the functions below and known_servers.h take: the universe's definition with the whole path of its
// database file, as the user's connections have it. The universe may have a relative one.
UniverseDefinition definitionForPassword(const UniverseFile& universe);

// The password that the user keeps for the database of a universe; empty: none. It is used only for the same
// server and database, as the universe may come from other people.
std::string keptPassword(const UniverseDefinition& universe);

// What the user gave without keeping it, by the texts of connections. It is gone with the program.
std::map<std::string, std::string>& givenPasswords();

// The question for a password. It names the server, as the universe may come from other people.
std::string questionForPassword(const UniverseDefinition& universe);

// The kept password, or the one that was given before; without either, the user is asked when the database
// has logins. Nothing: he gave none.
std::optional<std::string> passwordFor(const UniverseDefinition& universe,
                                       const std::function<std::optional<std::string>()>& ask);

}  // namespace reporting
