#include "platform/spelled_names.h"

#include "platform/letter_case.h"
#include "platform/lost_characters.h"
#include "platform/text.h"
#include "platform/utf8.h"

namespace platform {

namespace {

// An escape sequence: a start byte, code points in base 64, and an end byte. These bytes are no characters of
// the code page. The start byte tells how many digits each code point has.
constexpr std::string_view starts = "\x81\x8d\x8f";  // 2, 3, 4
constexpr char end = '\x9d';
constexpr std::string_view digits =
    "0123456789abcdefghijklmnopqrstuvwxyz"
    "\xa1\xa2\xa3\xa4\xa5\xa6\xa7\xa8\xa9\xaa\xab\xac\xad\xae"
    "\xaf\xb0\xb1\xb2\xb3\xb4\xb5\xb6\xb7\xb8\xb9\xba\xbb\xbc";
constexpr std::size_t bitsOfDigit = 6;
static_assert(digits.size() == 1 << bitsOfDigit);

std::size_t digitCount(char32_t character) {
    std::size_t count = 2;
    while (character >> bitsOfDigit * count) count++;
    return count;
}

// The code point of these digits. 0: it is none, or one of Latin-1, such as a slash, which is never escaped.
char32_t numberIn(std::string_view escaped) {
    char32_t number = 0;
    for (char byte : escaped) {
        const std::size_t digit = digits.find(toLower(byte));
        if (digit == digits.npos) return 0;
        number = number << bitsOfDigit | static_cast<char32_t>(digit);
    }
    const bool isHalf = number >= 0xd800 && number < 0xe000;  // of a character in UTF-16
    const bool isCharacter = number > 0xff && number < 0x110000 && !isHalf;
    return isCharacter && digitCount(number) == escaped.size() ? number : 0;
}

}  // namespace

std::string nameFromUtf8(std::string_view name) {
    std::string result;
    std::size_t escapedDigits = 0;  // of each character in the open escape sequence; 0: none is open
    auto begin = [&](std::size_t count) {
        if (count == escapedDigits) return;
        if (escapedDigits) result += end;
        if (count) result += starts[count - 2];
        escapedDigits = count;
    };
    while (!name.empty()) {
        std::string_view character = name;
        const char32_t number = takeCharacter(name);
        character.remove_suffix(name.size());
        const bool isForeign = number > 0xff && number != noCharacter && !fitsEngine(character);
        begin(isForeign ? digitCount(number) : 0);
        if (!isForeign) result += fromUtf8(character);
        for (std::size_t digit = escapedDigits; digit-- > 0;)
            result += digits[number >> bitsOfDigit * digit & (digits.size() - 1)];
    }
    begin(0);
    return result;
}

std::string readableName(std::string_view engineText) {
    return fromUtf8(toUtf8(engineText));
}

std::string beginningOfName(std::string_view engineText, std::size_t mostCharacters) {
    if (engineText.size() <= mostCharacters) return std::string(engineText);
    return nameFromUtf8(beginningOf(toUtf8(engineText), mostCharacters));
}

std::string beginningInBytes(std::string_view engineText, std::size_t mostBytes) {
    std::string beginning = beginningOfName(engineText, mostBytes);
    for (std::size_t characters = mostBytes; beginning.size() > mostBytes;)
        beginning = beginningOfName(beginning, --characters);
    return beginning;
}

std::u32string takeSpelled(std::string_view& engineText) {
    const std::size_t start = engineText.empty() ? starts.npos : starts.find(engineText[0]);
    if (start == starts.npos) return {};
    const std::size_t count = start + 2;
    std::u32string characters;
    std::size_t place = 1;
    for (; place < engineText.size() && engineText[place] != end; place += count) {
        const char32_t character = numberIn(engineText.substr(place, count));
        if (!character) return {};
        characters += character;
    }
    if (place >= engineText.size()) return {};
    if (!characters.empty()) engineText.remove_prefix(place + 1);
    return characters;
}

}  // namespace platform
