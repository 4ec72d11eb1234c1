/*
 * Converts between code page 1252 and UTF-8, and finds out which of them a file is in. The two
 * sets of numbers differ only from 0x80 to 0x9f, where one table serves both directions: toUnicode
 * indexes it and fromUnicode searches it. A file's text comes in through engineTextOf and goes out
 * through fileTextOf, which needs the result of encodingOf to keep the encoding.
 */
#include "platform/text.h"

#include <algorithm>
#include <cstdint>
#include <iterator>

#include "platform/spelled_names.h"
#include "platform/utf8.h"

using platform::appendUtf8;
using platform::isContinuation;
using platform::noCharacter;
using platform::takeCharacter;

namespace {

// Characters 0x80 to 0x9f; all others equal their Unicode number.
constexpr char32_t upperControls[] = {
    0x20ac, 0x0081, 0x201a, 0x0192, 0x201e, 0x2026, 0x2020, 0x2021, 0x02c6, 0x2030, 0x0160,
    0x2039, 0x0152, 0x008d, 0x017d, 0x008f, 0x0090, 0x2018, 0x2019, 0x201c, 0x201d, 0x2022,
    0x2013, 0x2014, 0x02dc, 0x2122, 0x0161, 0x203a, 0x0153, 0x009d, 0x017e, 0x0178,
};

constexpr bool isUpperControl(unsigned char character) {
    return character >= 0x80 && character < 0xa0;
}

char32_t toUnicode(unsigned char character) {
    return isUpperControl(character) ? upperControls[character - 0x80] : character;
}

// The euro sign 0x20ac is found at index 0 and gives 0x80; 0x0178 at index 31 gives 0x9f. What is
// neither in the table nor equal in both sets becomes a question mark.
char fromUnicode(char32_t character) {
    if (character < 0x80 || (character >= 0xa0 && character < 0x100)) return static_cast<char>(character);
    const char32_t* found = std::find(std::begin(upperControls), std::end(upperControls), character);
    return found == std::end(upperControls) ? '?' : static_cast<char>(0x80 + (found - upperControls));
}

void skipAscii(std::string_view& text) {
    auto other = std::ranges::find_if(text, [](char byte) { return byte & 0x80; });
    text.remove_prefix(static_cast<std::size_t>(other - text.begin()));
}

}  // namespace

std::string platform::toUtf8(std::string_view engineText) {
    std::string result;
    while (!engineText.empty()) {
        const auto first = static_cast<unsigned char>(engineText[0]);
        // A byte in this range can begin a spelled name, which stands for other characters. The
        // loop then goes on without removing anything, as takeSpelled has taken the name from the
        // text. If it returns nothing, the byte is converted by itself.
        const std::u32string spelled = isUpperControl(first) ? takeSpelled(engineText) : std::u32string();
        for (char32_t character : spelled) appendUtf8(result, character);
        if (!spelled.empty()) continue;
        appendUtf8(result, toUnicode(first));
        engineText.remove_prefix(1);
    }
    return result;
}

bool platform::fitsEngine(std::string_view text) {
    return firstForeignCharacter(text) == 0;
}

char32_t platform::firstForeignCharacter(std::string_view text) {
    for (skipAscii(text); !text.empty(); skipAscii(text)) {
        char32_t character = takeCharacter(text);
        // A real question mark is ASCII and was skipped, so this one can only mean that the
        // character is lacking. Likewise 0 is free to mean "none".
        if (fromUnicode(character) == '?') return character;
    }
    return 0;
}

std::string platform::fromUtf8(std::string_view text) {
    std::string result(text);
    result.resize(fromUtf8(result.data(), result.size()));
    return result;
}

std::size_t platform::fromUtf8(char* text, std::size_t length) {
    char* end = std::find_if(text, text + length, [](char byte) { return byte & 0x80; });
    // Reading stays ahead of writing, since each character takes at least one byte and gives
    // exactly one: "a€b" shrinks from 5 bytes to 3. The ASCII start stays where it is.
    std::string_view rest(end, static_cast<std::size_t>(text + length - end));
    while (!rest.empty()) *end++ = fromUnicode(takeCharacter(rest));
    return static_cast<std::size_t>(end - text);
}

std::string platform::fromUtf16(std::u16string_view text) {
    // A character of two units gives one question mark: its first half isn't in the table, and the
    // second is dropped.
    auto isSecondHalf = [](char16_t unit) { return (unit & 0xfc00) == 0xdc00; };
    std::string result;
    for (char16_t unit : text)
        if (!isSecondHalf(unit)) result += fromUnicode(unit);
    return result;
}

bool platform::isMarkedUtf16(std::string_view fileText) {
    return fileText.starts_with("\xff\xfe") || fileText.starts_with("\xfe\xff");
}

std::string platform::utf8FileOf(std::string_view utf16File) {
    const bool hasHighByteFirst = utf16File.starts_with('\xfe');
    std::string result(utf8Mark);
    char32_t firstHalf = 0;  // of a character that takes two units
    // Starts behind the byte order mark. A single byte left at the end is ignored.
    for (std::size_t place = 2; place + 1 < utf16File.size(); place += 2) {
        // Without the unsigned type, a byte from 0x80 on would be negative and spoil the other
        // half of the unit.
        const auto first = static_cast<std::uint8_t>(utf16File[place]);
        const auto second = static_cast<std::uint8_t>(utf16File[place + 1]);
        char32_t unit = hasHighByteFirst ? first << 8 | second : second << 8 | first;
        if ((unit & 0xfc00) == 0xd800) {
            firstHalf = unit;
            continue;
        }
        // Each half carries 10 bits. For d83d and de00, 0x3d << 10 is 0xf400, with 0x200 it is
        // 0xf600, and adding 0x10000 gives U+1F600.
        if ((unit & 0xfc00) == 0xdc00) unit = 0x10000 + ((firstHalf & 0x3ff) << 10 | (unit & 0x3ff));
        appendUtf8(result, unit);
    }
    return result;
}

bool platform::isUtf8(std::string_view text) {
    for (skipAscii(text); !text.empty(); skipAscii(text))
        if (takeCharacter(text) == noCharacter) return false;
    return true;
}

static std::string textOfUtf16(std::string_view utf16File) {
    return platform::utf8FileOf(utf16File).substr(platform::utf8Mark.size());
}

std::string platform::repairedUtf8(std::string_view text) {
    // UTF-16 has to be recognized first, as its mark isn't valid UTF-8 and the text would be taken
    // for code page 1252.
    if (isMarkedUtf16(text)) return textOfUtf16(text);
    if (text.starts_with(utf8Mark)) text.remove_prefix(utf8Mark.size());
    return isUtf8(text) ? std::string(text) : toUtf8(text);
}

platform::TextEncoding platform::encodingOf(std::string_view fileText) {
    // UTF-16 counts as marked UTF-8, so fileTextOf writes such a file back in UTF-8 with a mark.
    if (fileText.starts_with(utf8Mark) || isMarkedUtf16(fileText)) return TextEncoding::markedUtf8;
    skipAscii(fileText);
    // Nothing is left of pure ASCII, which isUtf8 would accept; it counts as code page 1252.
    return !fileText.empty() && isUtf8(fileText) ? TextEncoding::utf8 : TextEncoding::codePage1252;
}

std::string platform::engineTextOf(std::string_view fileText) {
    if (isMarkedUtf16(fileText)) return fromUtf8(textOfUtf16(fileText));
    TextEncoding encoding = encodingOf(fileText);
    if (encoding == TextEncoding::codePage1252) return std::string(fileText);
    if (encoding == TextEncoding::markedUtf8) fileText.remove_prefix(utf8Mark.size());
    return fromUtf8(fileText);
}

std::string platform::fileTextOf(std::string_view engineText, TextEncoding encoding) {
    if (encoding == TextEncoding::markedUtf8) return std::string(utf8Mark) + toUtf8(engineText);
    // Some texts in code page 1252 would be read as UTF-8.
    bool isPlain = encoding == TextEncoding::codePage1252 && encodingOf(engineText) == encoding;
    return isPlain ? std::string(engineText) : toUtf8(engineText);
}

std::string platform::macroFileOf(std::string_view text) {
    // A text that doesn't fit stays in UTF-8 without a mark. It has a character beyond ASCII, by
    // which encodingOf recognizes it.
    return fitsEngine(text) ? fileTextOf(fromUtf8(text), TextEncoding::codePage1252) : std::string(text);
}

std::string platform::onOneLine(std::string_view name, std::size_t mostLetters) {
    std::string line;
    std::size_t letters = 0;
    for (char c : name) {
        bool isBlank = static_cast<unsigned char>(c) <= ' ';
        if (isBlank && (line.empty() || line.back() == ' ')) continue;
        // Continuation bytes aren't counted, so the cut falls between characters. With at most 3,
        // "ab  cd" gives "ab ...", as the kept blank counts too.
        if (!isContinuation(c) && ++letters > mostLetters) return line + "...";
        line += isBlank ? ' ' : c;
    }
    return line;
}
