#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>

#include "reporting/universe/universe_definition.h"

namespace reporting {

// These take a definition from UniverseFile::DefinitionWithPath.

// The stored password for the universe's database; empty: none. The stored connection must lead to the same
// server and database, as the universe may come from a stranger.
std::string keptPassword(const UniverseDefinition& universe);

// Passwords that were entered but not stored, by connection string.
std::map<std::string, std::string>& givenPasswords();

// The question for a password. It names the server, as the universe may come from a stranger.
std::string questionForPassword(const UniverseDefinition& universe);

// The stored password, or the one that was entered before, or else the result of `ask`. A known server
// without a user name needs none. Nothing: the user cancelled.
std::optional<std::string> passwordFor(const UniverseDefinition& universe,
                                       const std::function<std::optional<std::string>()>& ask);

}  // namespace reporting
