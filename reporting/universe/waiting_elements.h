#pragma once

#include <string>
#include <vector>

#include "reporting/universe/universe.h"

// What a linked universe lacks today may be back tomorrow. Elements of the universe that name it, such as a
// join with a table that is gone there, lose it meanwhile and wait for it.
namespace reporting {

// Gives them back all that they wait for, whether it exists or not. removeUntilBack has to follow.
void wakeWaiting(Universe& universe);

// Removes what linked universes no longer have, and whatever else is missing from the universe's elements.
void removeUntilBack(Universe& universe, const Selection& gone);

// What is incomplete: the texts of joins, and the names of all others.
std::vector<std::string> waitingElements(const Universe& universe);

}  // namespace reporting
