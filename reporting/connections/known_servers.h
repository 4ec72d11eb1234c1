#pragma once

#include "reporting/universe/universe_definition.h"

namespace reporting {

// Whether the connection of a universe may be opened. A stranger's universe could send the user's password to
// any server, so the user needs a connection of their own to the same server and database, like a known host
// of ssh. A connection that only names a database file is always allowed.
// Takes a definition from UniverseFile::DefinitionWithPath.
bool isKnownServer(const UniverseDefinition& universe);

// Throws a DatabaseError that explains how to allow the connection, unless it is known.
void requireKnownServer(const UniverseDefinition& universe);

// Adds the universe's connection to the user's own. The user has to agree first.
void keepServer(const UniverseDefinition& universe);

}  // namespace reporting
