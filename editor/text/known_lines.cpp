#include "editor/text/known_lines.h"

#include <algorithm>

static std::string_view withoutIndent(std::string_view line) {
    return line.substr(std::min(line.find_first_not_of(' '), line.size()));
}

void KnownLines::Add(const TextLines& text) {
    for (std::size_t line = 0; line < text.Count(); line++) {
        const std::string_view written = withoutIndent(text[line].text);
        if (!lines.contains(written)) lines.emplace(written);
    }
}

std::size_t KnownLines::LettersLost(const TextLines& former, const TextLines& present) const {
    std::unordered_set<std::string_view> lost;
    for (std::size_t line = 0; line < former.Count(); line++) {
        const std::string_view written = withoutIndent(former[line].text);
        if (!lines.contains(written)) lost.insert(written);
    }
    for (std::size_t line = 0; line < present.Count() && !lost.empty(); line++)
        lost.erase(withoutIndent(present[line].text));
    std::size_t letters = 0;
    for (std::string_view line : lost) letters += line.size();
    return letters;
}
