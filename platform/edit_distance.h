#pragma once

#include <cstddef>
#include <string_view>

namespace platform {

// How many characters have to be replaced, inserted, deleted or exchanged with their neighbour to make one
// text of the other, regardless of case. A replacement may cost more than the others.
std::size_t editDistance(std::string_view left, std::string_view right, std::size_t replacementCost = 1);

}  // namespace platform
