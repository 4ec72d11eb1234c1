#pragma once

#include <optional>
#include <string_view>

#include "editor/text/text_lines.h"

struct TextSearch {
    std::string_view text;  // matches don't cross line ends
    bool matchesCase = false;
    bool isBackwards = false;
};

// The first match from `start` on, or the last one before it when searching backwards.
std::optional<TextRange> findText(const TextLines& lines, TextPosition start, const TextSearch& search);

// All matches from `start` on, or before it, in the order of the text.
std::vector<TextRange> findAllTexts(const TextLines& lines, TextPosition start, const TextSearch& search);
