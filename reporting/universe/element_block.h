#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>

#include "reporting/universe/universe.h"

namespace reporting {

// Elements on their way from one place or universe to another. As bytes they go to the clipboard and to other
// programs.
struct ElementBlock {
    Universe elements;          // with the ids that they had
    std::set<ElementId> bases;  // tables that only came along because other elements need them
    std::map<ElementReference, std::string> names;  // of what they refer to, but what didn't come along
};

// The elements with all that classes hold, and the tables behind them. Joins come along only with both of
// their tables. Empty: there is nothing to copy.
std::string writeBlock(const Universe& universe, const Selection& elements);

// Throws a UniverseError for anything but a whole block.
void readBlock(std::string_view bytes, ElementBlock& block);

}  // namespace reporting
