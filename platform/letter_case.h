#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string_view>

// Upper and lower case of code page 1252. One table serves names, texts and hashes, whatever the locale.
namespace platform {

inline constexpr std::array<uint8_t, 256> lowerTable = [] {
    std::array<uint8_t, 256> lower{};
    for (int c = 0; c < 256; ++c) {
        bool isUpper = (c >= 'A' && c <= 'Z') || (c >= 0xc0 && c <= 0xde && c != 0xd7);
        lower[c] = uint8_t(isUpper ? c + 0x20 : c);
    }
    for (int c : {0x8a, 0x8c, 0x8e}) lower[c] = uint8_t(c + 0x10);
    lower[0x9f] = 0xff;
    return lower;
}();

inline constexpr std::array<uint8_t, 256> upperTable = [] {
    std::array<uint8_t, 256> upper{};
    for (int c = 0; c < 256; ++c) upper[c] = uint8_t(c);
    for (int c = 0; c < 256; ++c) {
        if (lowerTable[c] != c) upper[lowerTable[c]] = uint8_t(c);
    }
    return upper;
}();

constexpr char toLower(char c) {
    return char(lowerTable[uint8_t(c)]);
}
constexpr char toUpper(char c) {
    return char(upperTable[uint8_t(c)]);
}

// -1, 0 or 1, by the lower-case letters. A text sorts before a longer one that begins with it.
constexpr int compareNoCase(std::string_view left, std::string_view right) {
    for (std::size_t i = 0; i < left.size() && i < right.size(); ++i) {
        uint8_t a = lowerTable[uint8_t(left[i])];
        uint8_t b = lowerTable[uint8_t(right[i])];
        if (a != b) return a < b ? -1 : 1;
    }
    return left.size() == right.size() ? 0 : left.size() < right.size() ? -1 : 1;
}

constexpr bool equalNoCase(std::string_view left, std::string_view right) {
    return left.size() == right.size() && compareNoCase(left, right) == 0;
}

constexpr bool isOneOfNoCase(std::string_view text, const auto& others) {
    for (std::string_view other : others) {
        if (equalNoCase(text, other)) return true;
    }
    return false;
}

}  // namespace platform
