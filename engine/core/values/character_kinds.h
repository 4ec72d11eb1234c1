#pragma once

#include <string_view>

// No locale changes these.

constexpr bool orxIsDigit(char character) {
    return character >= '0' && character <= '9';
}
constexpr bool orxIsLetter(char character) {  // without accents
    return (character >= 'a' && character <= 'z') || (character >= 'A' && character <= 'Z');
}

inline constexpr std::string_view orxWhiteSpace = " \t\n\v\f\r";
