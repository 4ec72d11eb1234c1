/*
 * Searches UTF-8 text by bytes but takes and returns positions in characters. matchText turns the
 * start into a byte offset, passes over hits that break a character or a word, and counts the
 * characters before the accepted one.
 */
#include "designeragent/find/match_text.h"

#include "platform/character_kinds.h"
#include "platform/unicode_case.h"
#include "reporting/universe/names.h"

static bool isInsideCharacter(char byte) {
    return (byte & 0xc0) == 0x80;
}

// Each byte of a character beyond ASCII counts as part of a word, so "caf" doesn't match as a
// whole word in "café".
static bool isWordCharacter(char byte) {
    return (byte & 0x80) || platform::isLetterOrDigit(byte) || byte == '_';
}

static bool standsAlone(const std::string& text, std::size_t start, std::size_t end) {
    return (start == 0 || !isWordCharacter(text[start - 1])) &&
           (end == text.size() || !isWordCharacter(text[end]));
}

std::optional<std::size_t> matchText(const TextSearch& search, const std::string& shownText,
                                     std::size_t from) {
    // Lower case has as many characters, so positions stay the same.
    std::string text = search.matchesCase ? shownText : platform::toLowerUnicode(shownText);
    std::string looked = search.matchesCase ? search.text : platform::toLowerUnicode(search.text);
    if (looked.empty() || from > reporting::countCharacters(text)) return std::nullopt;
    std::size_t place = reporting::firstCharacters(text, from).size();
    while ((place = text.find(looked, place)) != text.npos) {
        if (!isInsideCharacter(text[place]) &&
            (!search.matchesWord || standsAlone(text, place, place + looked.size())))
            return reporting::countCharacters(text.substr(0, place));
        // One byte on, so overlapping matches are tried too. As a whole word, "a" in "ab a" fails
        // at 0, because b follows, and is found at 3.
        place++;
    }
    return std::nullopt;
}

std::string textOfNothingFound(const TextSearch& search, const std::string& place) {
    std::string text = '"' + search.text + "\" stands nowhere in " + place + '.';
    if (search.matchesCase && search.matchesWord) return text + " Match case and Whole words only are on.";
    if (search.matchesCase) text += " Match case is on.";
    if (search.matchesWord) text += " Whole words only is on.";
    return text;
}
