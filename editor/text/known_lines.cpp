#include "editor/text/known_lines.h"

#include <algorithm>
#include <functional>
#include <unordered_map>

static std::string_view withoutIndent(std::string_view line) {
    return line.substr(std::min(line.find_first_not_of(' '), line.size()));
}

std::size_t KnownLines::HashOf(std::string_view line) {
    return std::hash<std::string_view>()(withoutIndent(line));
}

void KnownLines::Add(const TextLines& text) {
    for (std::size_t line = 0; line < text.Count(); line++) hashes.insert(HashOf(text[line].text));
}

std::size_t KnownLines::LettersLost(const TextLines& former, const TextLines& present) const {
    const EqualLines equal(former, present);
    std::unordered_map<std::size_t, std::size_t> lost;  // letters by hash
    for (std::size_t line = equal.atStart; line < former.Count() - equal.atEnd; line++) {
        const std::size_t hash = HashOf(former[line].text);
        if (!hashes.contains(hash)) lost.emplace(hash, withoutIndent(former[line].text).size());
    }
    for (std::size_t line = 0; line < present.Count() && !lost.empty(); line++)
        lost.erase(HashOf(present[line].text));
    std::size_t letters = 0;
    for (const auto& [hash, length] : lost) letters += length;
    return letters;
}
