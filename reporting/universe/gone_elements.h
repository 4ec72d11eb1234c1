#pragma once

#include <cstdint>
#include <set>

#include "reporting/universe/universe.h"

// What a linked universe no longer has may come back, with another name too, and its number may stand for
// something else by then. So the universe remembers what it was, among the elements that wait.
namespace reporting {

// To be called before they are removed.
void rememberGone(Universe& universe, const Selection& elements);

// Puts what is remembered of these links back into the universe, to be compared with what comes now.
void recallGone(Universe& universe, const std::set<std::uint32_t>& links);

}  // namespace reporting
