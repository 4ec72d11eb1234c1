/*
 * Searches a text line by line, so a match lies within one line. Unless case matters, the wanted
 * text and each line are put into the same case first. Forwards the first line is searched from
 * the start column, backwards it is cut off there; all other lines are searched whole. There is no
 * wrap around at the ends of the text.
 */
#include "editor/text/text_search.h"

#include <string>

#include "platform/letter_case.h"

namespace {

std::string folded(std::string_view text, const TextSearch& search) {
    std::string folded(text);
    // Letters are replaced one for one, so columns found in the copy are also valid in the line.
    if (!search.matchesCase) std::ranges::transform(folded, folded.begin(), platform::toLower);
    return folded;
}

}  // namespace

std::optional<TextRange> findText(const TextLines& lines, TextPosition start, const TextSearch& search) {
    // An empty text would be found at every place.
    if (search.text.empty()) return std::nullopt;
    std::string wanted = folded(search.text, search);
    auto foundIn = [&](std::size_t line, std::size_t column) -> std::optional<TextRange> {
        if (column == std::string::npos) return std::nullopt;
        return TextRange{{line, column}, {line, column + wanted.size()}};
    };

    if (search.isBackwards) {
        for (std::size_t line = start.line + 1; line-- > 0;) {
            std::string text = folded(lines[line].text, search);
            // A match must end at or before the start; one that reaches across it isn't found.
            if (line == start.line) text.resize(start.column);
            if (auto found = foundIn(line, text.rfind(wanted))) return found;
        }
        return std::nullopt;
    }
    for (std::size_t line = start.line; line < lines.Count(); line++) {
        std::size_t column = line == start.line ? start.column : 0;
        if (auto found = foundIn(line, folded(lines[line].text, search).find(wanted, column))) return found;
    }
    return std::nullopt;
}

std::vector<TextRange> findAllTexts(const TextLines& lines, TextPosition start, const TextSearch& search) {
    std::vector<TextRange> found;
    // As in findText, and here an empty text would also keep the loops below from advancing.
    if (search.text.empty()) return found;
    std::string wanted = folded(search.text, search);
    auto add = [&](std::size_t line, std::size_t column) {
        found.push_back({{line, column}, {line, column + wanted.size()}});
    };

    if (search.isBackwards) {
        for (std::size_t line = start.line + 1; line-- > 0;) {
            std::string text = folded(lines[line].text, search);
            if (line == start.line) text.resize(start.column);
            // The line is cut at each match, so the next one can't overlap it. In "aaa" a backward
            // search for "aa" finds column 1 only.
            for (std::size_t at; (at = text.rfind(wanted)) != std::string::npos; text.resize(at))
                add(line, at);
        }
        // Matches were collected from the last to the first, but the result is in the order of the
        // text.
        std::ranges::reverse(found);
        return found;
    }
    for (std::size_t line = start.line; line < lines.Count(); line++) {
        std::string text = folded(lines[line].text, search);
        std::size_t at = text.find(wanted, line == start.line ? start.column : 0);
        // Goes on behind the match, so matches don't overlap: "aa" is found in "aaa" at column 0
        // only.
        for (; at != std::string::npos; at = text.find(wanted, at + wanted.size())) add(line, at);
    }
    return found;
}
