/*
 * Makes UTF-8 text fit for RTF, whose output here is plain ASCII. The text is walked one whole
 * character at a time, since a character beyond ASCII must be converted with all its bytes
 * together.
 */
#include "reporting/documents/exports/rtf_text.h"

#include <cstdint>
#include <cstdio>

#include "platform/text.h"

namespace reporting {

namespace {

// A character beyond ASCII: from code page 1252 where that has it, else by its number with "?" for old
// readers.
std::string escapedLetter(std::string_view letter) {
    std::string engineLetter = platform::fromUtf8(letter);
    char code[32];
    // Only characters beyond ASCII come here, so "?" can't be the letter itself and means that the
    // code page lacks it.
    if (engineLetter != "?") {
        std::snprintf(code, sizeof code, "\\'%02x", static_cast<unsigned char>(engineLetter.front()));
        return code;
    }
    // The mask keeps the payload of the first byte: 0x1f for two bytes, 0x0f for three, 0x07 for
    // four.
    std::uint32_t number = static_cast<unsigned char>(letter.front()) & (0x7f >> letter.size());
    for (char c : letter.substr(1)) number = number << 6 | (c & 0x3f);
    if (number < 0x10000) {
        std::snprintf(code, sizeof code, "\\u%d?", static_cast<std::int16_t>(number));
    } else {
        // RTF takes signed 16-bit units, so larger characters become a surrogate pair: 0x1f600
        // gives 0xd83d and 0xde00, written as -10179 and -8704.
        std::snprintf(code, sizeof code, "\\u%d?\\u%d?", static_cast<std::int16_t>(0xd7c0 + (number >> 10)),
                      static_cast<std::int16_t>(0xdc00 + (number & 0x3ff)));
    }
    return code;
}

}  // namespace

std::string escapedRtf(std::string_view text) {
    std::string escaped;
    for (std::size_t place = 0; place < text.size();) {
        std::size_t end = place + 1;
        while (end < text.size() && (text[end] & 0xc0) == 0x80) ++end;
        char c = text[place];
        if (static_cast<unsigned char>(c) >= 0x80) {
            escaped += escapedLetter(text.substr(place, end - place));
        } else if (c == '\n') {
            escaped += "\\line ";
        } else if (c == '\t') {
            // The space ends the control word and isn't shown; without it, letters that follow
            // would join the word.
            escaped += "\\tab ";
        } else if (static_cast<unsigned char>(c) >= ' ') {
            if (c == '\\' || c == '{' || c == '}') escaped += '\\';
            escaped += c;
        }
        // Other control characters, such as carriage returns, are dropped.
        place = end;
    }
    return escaped;
}

}  // namespace reporting
