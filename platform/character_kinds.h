#pragma once

#include <string_view>

// No locale changes these.
namespace platform {

constexpr bool isDigit(char character) {
    return character >= '0' && character <= '9';
}
constexpr bool isLetter(char character) {  // without accents
    return (character >= 'a' && character <= 'z') || (character >= 'A' && character <= 'Z');
}
constexpr bool isLetterOrDigit(char character) {
    return isLetter(character) || isDigit(character);
}

inline constexpr std::string_view whiteSpace = " \t\n\v\f\r";

}  // namespace platform
