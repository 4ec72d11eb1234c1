/*
 * Turns UTF-8 text into code page 1252 for macros, and words the error when a character has no
 * place there. textForMacros repairs the text first and checks the repaired copy, so that what it
 * checks is also what it converts.
 */
#include "platform/lost_characters.h"

#include <cstdio>
#include <stdexcept>

#include "platform/text.h"
#include "platform/utf8.h"

std::string_view platform::beginningOf(std::string_view text, std::size_t mostCharacters) {
    std::size_t characters = 0;
    for (std::size_t place = 0; place < text.size(); ++place) {
        // Continuation bytes aren't counted, so the cut falls before a whole character. With a
        // limit of 2, "aéb" gives its first 3 bytes.
        if (!isContinuation(text[place]) && characters++ == mostCharacters) return text.substr(0, place);
    }
    return text;
}

std::string platform::lossInMacros(std::string_view text, std::string_view source) {
    constexpr std::size_t mostShown = 40;
    const auto lost = static_cast<unsigned>(firstForeignCharacter(text));
    if (lost == 0) return "";
    char code[16];
    std::snprintf(code, sizeof code, "U+%04X", lost);
    return std::string(source) + " has \"" + onOneLine(text, mostShown) + "\" with the character " + code +
           ", and macros have those of code page 1252 alone";
}

std::string platform::textForMacros(std::string_view text, std::string_view source) {
    const std::string repaired = repairedUtf8(text), loss = lossInMacros(repaired, source);
    if (!loss.empty()) throw std::range_error(loss);
    return fromUtf8(repaired);
}
