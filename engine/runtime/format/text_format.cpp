/*
 * Fits text into the places of a string format. The format is walked twice by the same function:
 * first to count the places and find the marks for case and direction, which hold for the whole
 * section wherever they stand, then to write. Characters without a place are kept, before the
 * places or behind them, depending on the direction.
 */
#include "runtime/format/text_format.h"

#include <algorithm>

#include "core/values/date_text.h"
#include "platform/letter_case.h"

namespace {

// Calls the function for each literal character and each placeholder of the first section. Returns the
// section's length.
template <typename Function>
std::size_t forEachCharacter(std::string_view format, Function function) {
    std::size_t at = 0;
    for (; at < format.size() && format[at] != ';'; ++at) {
        if (format[at] == '"') {
            std::size_t closing = closingQuote(format, at);
            while (++at < closing) function(format[at], true);
        } else if (format[at] == '\\') {
            if (++at < format.size()) function(format[at], true);
        } else {
            function(format[at], false);
        }
    }
    // A backslash at the end moves the index past the format.
    return std::min(at, format.size());
}

struct Section {
    explicit Section(std::string_view format) {
        length = forEachCharacter(format, [this](char character, bool isLiteral) {
            if (isLiteral) return;
            places += character == '@' || character == '&';
            upperCase |= character == '>';
            lowerCase |= character == '<';
            fromLeft |= character == '!';
        });
    }

    char InCase(char character) const {
        // Without a mark, or with both of them, the case stays.
        if (upperCase == lowerCase) return character;
        return upperCase ? platform::toUpper(character) : platform::toLower(character);
    }

    std::size_t length;
    std::size_t places = 0;
    bool upperCase = false;
    bool lowerCase = false;
    bool fromLeft = false;
};

}  // namespace

void appendFormattedText(TextBuffer& text, std::string_view value, std::string_view format) {
    Section section(format);
    if (value.empty()) {
        // Empty text is shown by the second section; without one, nothing is written.
        if (section.length == format.size()) return;
        format.remove_prefix(section.length + 1);
        section = Section(format);
    }
    auto take = [&](std::size_t count) {
        for (char character : value.substr(0, count)) text.Append(section.InCase(character));
        value.remove_prefix(count);
    };

    // Filling from the right, the surplus goes first: "12345" in "@@-@@" gives "123-45". With "!"
    // it comes last: "12-345".
    if (!section.fromLeft && value.size() > section.places) take(value.size() - section.places);
    std::size_t placesLeft = section.places;
    forEachCharacter(format, [&](char character, bool isLiteral) {
        if (!isLiteral && (character == '@' || character == '&')) {
            // From the right, a place stays open while more places than characters are left: "12"
            // in "@@@@" gives two spaces first, and in "&&&&" none.
            bool hasCharacter = section.fromLeft ? !value.empty() : value.size() >= placesLeft;
            if (hasCharacter)
                take(1);
            else if (character == '@')
                text.Append(' ');
            --placesLeft;
        } else if (isLiteral || (character != '!' && character != '<' && character != '>')) {
            // Characters of the format keep their case; the marks change the value alone.
            text.Append(character);
        }
    });
    // Has something left just when filling from the left.
    take(value.size());
}
