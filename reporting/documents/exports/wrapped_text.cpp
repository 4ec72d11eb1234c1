/*
 * Estimates how many lines a text needs at a given width when it isn't known which program will
 * show it. linesOf splits the text at its line breaks, and linesOfParagraph lays out each part by
 * several rules: that of linesInSpreadsheet, and wrapped with each of the three functions that
 * find the end of a part. The largest count wins. widestWord tells how wide a name has to be so
 * that no word of it is cut.
 */
#include "reporting/documents/exports/wrapped_text.h"

#include <algorithm>
#include <cmath>

#include "reporting/documents/exports/spreadsheet_lines.h"
#include "reporting/documents/exports/text_width.h"

namespace reporting {

std::size_t endOfWord(std::string_view text) {
    // Without a blank, find gives npos, the largest number, so the size of the text is taken.
    return std::min(text.find(' '), text.size());
}

// Links and double names break within them too, though not before a digit.
std::size_t endOfPart(std::string_view text) {
    for (std::size_t end = 0; end < text.size(); end++) {
        if (text[end] == ' ') return end;
        // The sign stays at the end of its line: "north-south" ends its first part at 6, while
        // "A-4" is one part.
        const bool isBeforeDigit = end + 1 < text.size() && text[end + 1] >= '0' && text[end + 1] <= '9';
        if (std::string_view("-/\\?").find(text[end]) != std::string_view::npos && !isBeforeDigit)
            return end + 1;
    }
    return text.size();
}

// Others break before digits, but not behind a number's slash.
std::size_t endOfOtherPart(std::string_view text) {
    for (std::size_t end = 0; end < text.size(); end++) {
        if (text[end] == ' ') return end;
        // "1/2" stays one part here, but "A-4" breaks behind its hyphen, at 2.
        const bool isBehindDigit = end > 0 && text[end - 1] >= '0' && text[end - 1] <= '9';
        const bool isSlash = text[end] == '/' || text[end] == '\\';
        if (text[end] == '-' || text[end] == '?' || (isSlash && !isBehindDigit)) return end + 1;
    }
    return text.size();
}

// The room must be above zero, since widths are divided by it. The loop comes to an end because
// endOf may return 0 only at a blank, which is then removed; another function for it has to keep
// to this.
WrappedText wrapped(std::string_view text, double room, bool isBold, EndOfPart endOf) {
    const double blank = textWidth(" ", isBold);
    WrappedText result;
    double used = 0;
    while (!text.empty()) {
        const std::size_t end = endOf(text);
        const double word = textWidth(text.substr(0, end), isBold);
        const bool hasBlank = end < text.size() && text[end] == ' ';
        // Without the check of used, a first word wider than the room would leave an empty line
        // before it.
        if (used > 0 && used + word > room) {
            result.lines++;
            used = 0;
        }
        // A word wider than the room is cut. With a room of 10, a word of 25 adds 2 lines, and the
        // rest of 5 is where the next word goes on.
        if (word > room) result.lines += std::ceil(word / room) - 1;
        result.widestLine = std::max(result.widestLine, std::min(used + word, room));
        // The blank counts for the place of the next word, but not for the widest line, which may
        // end with it.
        used += std::fmod(word, room) + (hasBlank ? blank : 0);
        text.remove_prefix(end + (hasBlank ? 1 : 0));
    }
    return result;
}

// Programs differ in where they break lines: none of them cuts the last one.
static double linesOfParagraph(std::string_view text, double room, bool isBold) {
    if (textWidth(text, isBold) <= room) return 1;
    return std::max({linesInSpreadsheet(text, room, isBold), wrapped(text, room, isBold, endOfWord).lines,
                     wrapped(text, room, isBold, endOfPart).lines,
                     wrapped(text, room, isBold, endOfOtherPart).lines});
}

double linesOf(std::string_view text, double room, bool isBold) {
    double lines = 0;
    // A line break at the end opens one more paragraph: "a\n" has 2 lines, and an empty text has
    // 1.
    for (std::size_t end = 0; end != text.npos; text.remove_prefix(end == text.npos ? 0 : end + 1)) {
        end = text.find('\n');
        lines += linesOfParagraph(text.substr(0, end), room, isBold);
    }
    return lines;
}

// Programs know no place for a break in names such as "customer_number".
double widestWord(std::string_view name) {
    double widest = 0;
    for (std::size_t end = 0; !name.empty(); name.remove_prefix(std::min(end + 1, name.size()))) {
        end = endOfWord(name);
        widest = std::max(widest, textWidth(name.substr(0, end), true));
    }
    return widest;
}

}  // namespace reporting
