/*
 * Tells digits and letters by comparing ranges of character codes, which also works in constant
 * expressions.
 */
#pragma once

#include <string_view>

// No locale changes these.

constexpr bool isDigit(char character) {
    return character >= '0' && character <= '9';
}
constexpr bool isLetter(char character) {  // without accents
    return (character >= 'a' && character <= 'z') || (character >= 'A' && character <= 'Z');
}

inline constexpr std::string_view whiteSpace = " \t\n\v\f\r";
