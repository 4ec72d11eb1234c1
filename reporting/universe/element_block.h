#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>

#include "reporting/universe/universe.h"

namespace reporting {

// Copied elements. They go to the clipboard and to other programs as bytes.
struct ElementBlock {
    Universe elements;          // with their original ids
    std::set<ElementId> bases;  // tables that were copied only because other elements need them
    std::map<ElementReference, std::string> names;  // of elements that are referred to, but weren't copied
};

// Writes the elements with all contents of classes, and with the tables that they need. A join is copied only
// if both of its tables are selected. Empty: there is nothing to copy.
std::string writeBlock(const Universe& universe, const Selection& elements);

// Throws a UniverseError when the block is damaged.
void readBlock(std::string_view bytes, ElementBlock& block);

}  // namespace reporting
