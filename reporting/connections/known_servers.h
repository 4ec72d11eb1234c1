#pragma once

#include "reporting/universe/universe_definition.h"

namespace reporting {

// A universe from other people may lead to any server, and drivers send their passwords there. So the
// connection is used only when the user has one to the same server and database, as ssh does with hosts. A
// connection that only names a database file needs no check. Files have their whole path here.
bool isKnownServer(const UniverseDefinition& universe);

// Throws a DatabaseError that tells how the user lets a universe use its connection.
void requireKnownServer(const UniverseDefinition& universe);

// Adds the connection to the user's, after the user agreed.
void keepServer(const UniverseDefinition& universe);

}  // namespace reporting
