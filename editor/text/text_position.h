#pragma once

#include <algorithm>
#include <compare>
#include <cstddef>

// Places in a text: lines and columns count from 0, columns in characters.
struct TextPosition {
    std::size_t line = 0;
    std::size_t column = 0;

    auto operator<=>(const TextPosition&) const = default;
};

struct TextRange {
    TextPosition start;
    TextPosition end;  // behind the last character; never before the start

    static TextRange Between(TextPosition one, TextPosition other) {
        return {std::min(one, other), std::max(one, other)};
    }
    bool IsEmpty() const { return start == end; }
    bool operator==(const TextRange&) const = default;
};
