#pragma once

#include <cstddef>
#include <string_view>

// How many characters somebody has typed to make the present text of the former one.
std::size_t countTyped(std::string_view former, std::string_view present);

// More than is soon typed again, so that nothing throws it away without a question.
constexpr bool isWork(std::size_t typedCharacters) {
    return typedCharacters >= 15;
}
