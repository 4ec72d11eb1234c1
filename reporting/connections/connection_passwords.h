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

// What the user keeps for the database of a universe; empty: nothing. The universe may come from somebody
// else, so it gets the password only for the very place that this belongs to.
std::string keptPassword(const UniverseDefinition& universe);

// What the user gave without keeping it, by the texts of connections. It is gone with the program.
std::map<std::string, std::string>& givenPasswords();

// Says where the password goes, as a universe from somebody else may send it anywhere.
std::string questionForPassword(const UniverseDefinition& universe);

// The kept password, or the one that was given before; without either, the user is asked when the database
// has logins. Nothing: he gave none.
std::optional<std::string> passwordFor(const UniverseDefinition& universe,
                                       const std::function<std::optional<std::string>()>& ask);

}  // namespace reporting
