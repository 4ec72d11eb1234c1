#pragma once

#include <string>
#include <string_view>

namespace platform {

constexpr bool isContinuation(char byte) {
    return (byte & 0xc0) == 0x80;
}

inline constexpr char32_t noCharacter = 0x110000;

// Takes the first character off a text in UTF-8. noCharacter: these bytes are none.
char32_t takeCharacter(std::string_view& text);
void appendUtf8(std::string& text, char32_t character);

}  // namespace platform
