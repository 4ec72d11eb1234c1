/*
 * Converts between numbers and their hexadecimal or octal digits, and reads the number at the
 * start of a text. Output takes a 32-bit pattern without a sign. For input, valOf first gathers
 * the characters without white space, then sends "&H" and "&O" to `patternValue` and everything
 * else to readDecimal.
 */
#include "runtime/numbers/radix_text.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>
#include <cstddef>

#include "core/errors/error.h"
#include "platform/character_kinds.h"

namespace {

constexpr std::size_t longestNumber = 40;

NumberText patternText(std::uint32_t pattern, int base) {
    // Octal needs the most room: 32 bits take 11 digits, as in 37777777777. No terminator is
    // stored.
    char digits[11];
    char* end = std::to_chars(digits, digits + sizeof digits, pattern, base).ptr;
    NumberText text;
    // std::to_chars writes lower case letters, so they are changed to capitals.
    for (const char* at = digits; at < end; ++at) text.Append(*at >= 'a' ? char(*at - 'a' + 'A') : *at);
    return text;
}

// The digits at the start as the bit pattern of an Integer or Long.
double patternValue(std::string_view text, int base) {
    std::uint64_t pattern = 0;
    const char* end = std::from_chars(text.data(), text.data() + text.size(), pattern, base).ptr;
    long count = end - text.data();
    if (count == 0) return 0;

    // The number of digits chooses the type, and leading zeros count: "FFFF" is 16 bits and gives
    // -1, but "0FFFF" is 20 bits and gives 65535.
    long bits = count * 4;
    // The first octal digit counts only the bits it uses: "177777" has 5 * 3 + 1 = 16 bits and
    // gives -1, "200000" has 17 and gives 65536.
    if (base == 8) bits = (count - 1) * 3 + std::bit_width(unsigned(text[0] - '0'));
    if (bits <= 16) return static_cast<std::int16_t>(pattern);
    if (bits <= 32) return static_cast<std::int32_t>(pattern);
    // Also reached when the digits exceed 64 bits, as std::from_chars still moves past them all.
    throw orxError(Message::Overflow);
}

}  // namespace

NumberText hexText(std::uint32_t pattern) {
    return patternText(pattern, 16);
}

NumberText octText(std::uint32_t pattern) {
    return patternText(pattern, 8);
}

double valOf(std::string_view text) {
    // A text of blanks only gives npos, which std::min cuts to the size.
    text.remove_prefix(std::min(text.find_first_not_of(" \t"), text.size()));
    char characters[longestNumber];
    std::size_t length = 0;
    // Only the first 40 characters count, including white space that is then dropped, so the array
    // can't overflow.
    for (char character : text.substr(0, longestNumber)) {
        if (platform::whiteSpace.find(character) == std::string_view::npos) characters[length++] = character;
    }
    std::string_view number(characters, length);

    if (number.starts_with('&')) {
        char base = length > 1 ? number[1] : '\0';
        if (base == 'H' || base == 'h') return patternValue(number.substr(2), 16);
        if (base == 'O' || base == 'o') return patternValue(number.substr(2), 8);
        return 0;
    }
    double value = 0;
    readDecimal(number, value);
    if (std::isinf(value)) throw orxError(Message::Overflow);
    return value;
}
