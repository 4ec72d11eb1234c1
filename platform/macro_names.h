#pragma once

#include <algorithm>
#include <string_view>

#include "platform/character_kinds.h"
#include "platform/letter_case.h"

// The characters of names in macros, in code page 1252.
namespace platform {

constexpr bool belongsToMacroName(char character) {
    constexpr std::string_view withoutCase = "\x83\xaa\xb2\xb3\xb5\xb9\xba\xdf";  // above ASCII
    return isLetterOrDigit(character) || character == '_' || toLower(character) != toUpper(character) ||
           withoutCase.find(character) != std::string_view::npos;
}

constexpr bool beginsMacroName(char character) {
    return belongsToMacroName(character) && !isDigit(character) && character != '_';
}

// Such as "total" or "[total of June]". Empty: something else stands there.
constexpr std::string_view macroNameAtStartOf(std::string_view text) {
    if (text.starts_with('[')) return text.substr(0, text.find(']') + 1);
    if (text.empty() || !beginsMacroName(text.front())) return "";
    return {text.begin(), std::ranges::find_if_not(text, belongsToMacroName)};
}

}  // namespace platform
