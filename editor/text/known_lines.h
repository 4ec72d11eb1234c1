#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>
#include <unordered_set>

#include "editor/text/text_lines.h"

// Tells how much a text has that no other one has: lines count, whatever blanks they begin with.
class KnownLines {
public:
    void Add(const TextLines& text);
    // Of lines that the former text had, and neither the present one nor a known one has.
    std::size_t LettersLost(const TextLines& former, const TextLines& present) const;

private:
    struct Hash : std::hash<std::string_view> {
        using is_transparent = void;
    };
    std::unordered_set<std::string, Hash, std::equal_to<>> lines;
};
