#include "platform/utf8.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>

namespace platform {

// The bytes of a character whose first one this is. 0: it is none.
static std::size_t lengthBeginningWith(std::uint8_t first) {
    if (first < 0x80) return 1;
    if (first >= 0xf0) return 4;
    if (first >= 0xe0) return 3;
    return first >= 0xc2 ? 2 : 0;
}

char32_t takeCharacter(std::string_view& text) {
    constexpr char32_t least[] = {0, 0, 0x80, 0x800, 0x10000};  // of so many bytes
    auto first = static_cast<std::uint8_t>(text[0]);
    const std::size_t length = lengthBeginningWith(first);
    bool whole = length > 0 && length <= text.size() &&
                 std::all_of(text.begin() + 1, text.begin() + static_cast<long>(length), isContinuation);
    if (!whole) {
        text.remove_prefix(1);
        return noCharacter;
    }
    char32_t character = length == 1 ? first : first & (0x7f >> length);
    for (std::size_t i = 1; i < length; i++) character = character << 6 | (text[i] & 0x3f);
    text.remove_prefix(length);
    bool isHalf = character >= 0xd800 && character < 0xe000;  // of a character in UTF-16
    return character < least[length] || isHalf || character > noCharacter ? noCharacter : character;
}

void appendUtf8(std::string& text, char32_t character) {
    if (character < 0x80) {
        text += static_cast<char>(character);
        return;
    }
    int rest = 1;  // bytes behind the first one
    if (character >= 0x800) rest++;
    if (character >= 0x10000) rest++;
    text += static_cast<char>(0xff00 >> (rest + 1) | character >> 6 * rest);
    while (rest-- > 0) text += static_cast<char>(0x80 | (character >> 6 * rest & 0x3f));
}

}  // namespace platform
