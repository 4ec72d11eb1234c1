#pragma once

#include <cstddef>
#include <string>
#include <unordered_set>

#include "editor/text/text_lines.h"

// Tells how much a text has that no other one has: lines count, whatever blanks they begin with.
class KnownLines {
public:
    std::size_t Add(const TextLines& text);  // gives the letters of lines that weren't known

private:
    std::unordered_set<std::string> lines;
};
