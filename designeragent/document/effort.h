#pragma once

#include <cstddef>
#include <string_view>

// How much somebody has done in a window, counted in typed characters. This alone decides whether Esc asks
// before it throws that away.
using Effort = std::size_t;

// Of making the present text of the former one.
Effort effortOfTyping(std::string_view former, std::string_view present);

// Of ticks, of columns that were chosen, and the like.
constexpr Effort effortOfChoices(std::size_t count) {
    return 3 * count;
}

// More than a few letters or one tick, which are soon there again.
constexpr bool isWork(Effort effort) {
    return effort >= 5;
}
