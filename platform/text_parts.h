#pragma once

#include <algorithm>
#include <string_view>

namespace platform {

// The text without the blanks around it.
constexpr std::string_view trimmed(std::string_view text, std::string_view blanks = " \t\r\n") {
    const std::size_t first = text.find_first_not_of(blanks);
    if (first == text.npos) return {};
    return text.substr(first, text.find_last_not_of(blanks) + 1 - first);
}

// The text without the zeros at its end, which fill up texts of a fixed length. The system and drivers end a
// text at any other zero.
constexpr std::string_view withoutFilling(std::string_view text) {
    return text.substr(0, text.find_last_not_of('\0') + 1);
}

// Takes the part before the next of these signs off the text, and the sign with it.
constexpr std::string_view takeUntil(std::string_view& text, std::string_view signs) {
    const std::string_view taken = text.substr(0, text.find_first_of(signs));
    text.remove_prefix(std::min(taken.size() + 1, text.size()));
    return taken;
}

}  // namespace platform
