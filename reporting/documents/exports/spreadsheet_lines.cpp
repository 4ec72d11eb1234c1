#include "reporting/documents/exports/spreadsheet_lines.h"

#include <algorithm>
#include <cstddef>

#include "reporting/documents/exports/text_width.h"

namespace reporting {

namespace {

bool isOneOf(std::string_view letters, char letter) {
    return letters.find(letter) != letters.npos;
}

bool isDigit(char letter) {
    return letter >= '0' && letter <= '9';
}

// Some marks stay behind the word before, even where a blank parts them.
bool mayLineEnd(std::string_view text, std::size_t place) {
    const std::string_view before = text.substr(0, place);
    const char last = before.back(), next = text[place];
    if (isOneOf(" )]},.:;!?/\\", next)) return false;
    if (last == ' ') {
        const std::size_t word = before.find_last_not_of(' ');
        return word != before.npos && !isOneOf("([{", before[word]);
    }
    if (isOneOf("-\"'", next)) return false;
    if (isOneOf("/\\", last)) return place < 2 || !isDigit(before[place - 2]) || !isDigit(next);
    return isOneOf("-?!|", last) || (next == '%' && !isDigit(last)) || before.ends_with("–") ||
           before.ends_with("—") || before.ends_with("…");
}

// Where the letter at "full" has no room. A word with a slash goes to the next line instead of ending behind
// it, unless it is the first one or very long. There it breaks anywhere.
std::size_t endOfLine(std::string_view text, std::size_t start, std::size_t full) {
    constexpr std::size_t longWord = 66;
    std::size_t end = full;
    if (text[end - 1] == '/') end--;
    while (end > start && !mayLineEnd(text, end)) end--;
    if (end > start && text[end - 1] == '/') {
        const std::size_t near = end - std::min(end, longWord),
                          blank = text.substr(near, end - near).rfind(' ');
        if (blank != text.npos) end = near + blank + 1;
    }
    return end > start ? end : full;
}

std::size_t endOfLetter(std::string_view text, std::size_t place) {
    do place++;
    while (place < text.size() && (text[place] & 0xc0) == 0x80);
    return place;
}

}  // namespace

double linesInSpreadsheet(std::string_view text, double room, bool isBold) {
    double lines = 1, used = 0;
    for (std::size_t start = 0, place = 0; place < text.size();) {
        const std::size_t end = endOfLetter(text, place);
        const double letter = textWidth(text.substr(place, end - place), isBold);
        if (place > start && text[place] != ' ' && used + letter > room) {
            start = place = endOfLine(text, start, place);
            lines++;
            used = 0;
            continue;
        }
        used += letter;
        place = end;
    }
    return lines;
}

}  // namespace reporting
