#pragma once

#include <cstddef>
#include <string_view>

namespace platform {

// How many letters are wrong, missing, too many or exchanged with their neighbour, whatever their case.
// Whoever expects few wrong ones lets each count more.
std::size_t differingLetters(std::string_view left, std::string_view right, std::size_t wrongLetter = 1);

}  // namespace platform
