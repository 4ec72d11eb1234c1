#pragma once

#include <cstddef>
#include <string>

namespace platform {

// Letters that nobody sees, but behind which a text runs the other way: a name then reads as another one.
constexpr bool turnsDirection(char32_t letter) {
    return (letter >= 0x202a && letter <= 0x202e) || (letter >= 0x2066 && letter <= 0x2069);
}

// Leaves them out of a text in UTF-8.
inline std::string withoutTurns(std::string text) {
    constexpr std::size_t length = 3;  // of each
    for (std::size_t at = text.find('\xe2'); at != text.npos; at = text.find('\xe2', at)) {
        auto bits = [&](std::size_t place) {
            return at + place < text.size() ? text[at + place] & 0x3fu : 0u;
        };
        turnsDirection(0x2000 | bits(1) << 6 | bits(2)) ? void(text.erase(at, length)) : void(++at);
    }
    return text;
}

}  // namespace platform
