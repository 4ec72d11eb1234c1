/*
 * Keeps each line, without its leading spaces, in a set that outlives the call, so that a repeated
 * line adds no letters.
 */
#include "editor/documents/known_lines.h"

#include <algorithm>

std::size_t KnownLines::Add(const TextLines& text) {
    std::size_t newLetters = 0;
    for (std::size_t line = 0; line < text.Count(); line++) {
        const std::string& whole = text[line].text;
        const std::size_t start = std::min(whole.find_first_not_of(' '), whole.size());
        if (lines.insert(whole.substr(start)).second) newLetters += whole.size() - start;
    }
    return newLetters;
}
