#pragma once

#include <optional>
#include <string_view>

#include "editor/text/text_lines.h"

struct TextSearch {
    std::string_view text;  // no match goes across a line end
    bool matchesCase = false;
    bool isBackwards = false;
};

// The first match that begins at `start` or behind it; backwards, the last that ends there or before it.
std::optional<TextRange> findText(const TextLines& lines, TextPosition start, const TextSearch& search);

// All matches that searching on and on would find, in the order of the text.
std::vector<TextRange> findAllTexts(const TextLines& lines, TextPosition start, const TextSearch& search);
