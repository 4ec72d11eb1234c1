#pragma once

#include <cstddef>
#include <string_view>
#include <unordered_set>

#include "editor/text/text_lines.h"

// Tells how much a text has that no other one has: lines count, whatever blanks they begin with.
class KnownLines {
public:
    void Add(const TextLines& text);
    bool Have(std::string_view line) const { return hashes.contains(HashOf(line)); }
    // Of lines that the former text had, and neither the present one nor a known one has.
    std::size_t LettersLost(const TextLines& former, const TextLines& present) const;

private:
    static std::size_t HashOf(std::string_view line);

    std::unordered_set<std::size_t> hashes;  // no two lines of a macro have the same one of 64 bits
};
