#pragma once

#include <string>
#include <string_view>

#include "reporting/universe/universe.h"

namespace reporting {

// Passwords of databases never stand in a file.
UniverseDefinition withoutPassword(UniverseDefinition definition);

// All elements of a universe as one text, for a file that keeps a former state beside the present one.
std::string writeState(const UniverseSnapshot& state);
// Into an empty universe. Throws a UniverseError.
void readState(std::string_view text, Universe& universe);

}  // namespace reporting
