#pragma once

#include "reporting/universe/universe_definition.h"

namespace reporting {

// Anybody may have written a universe, and its connection may lead to any server, to which drivers send the
// password that they find. So it is used as ssh uses hosts: only when the user has a connection that says the
// same. Where it merely names a database file, the user needs none. Files have their whole path here.
bool isKnownServer(const UniverseDefinition& universe);

// Throws a DatabaseError that tells how the user lets a universe use its connection.
void requireKnownServer(const UniverseDefinition& universe);

// Adds the connection to those of the user, who was asked.
void keepServer(const UniverseDefinition& universe);

}  // namespace reporting
