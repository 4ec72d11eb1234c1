#pragma once

#include <string>
#include <string_view>

#include "editor/text/text_lines.h"

// Blanks and punctuation separate words; "_" and all characters beyond ASCII belong to them.
std::string wordAt(const TextLines& lines, TextPosition position);

// The word with the names before it, such as "order.price". It begins with a dot if no name precedes that.
std::string memberAt(const TextLines& lines, TextPosition position);

// The range that a double-click selects: a word and the blanks behind it.
TextRange wordRangeAt(const TextLines& lines, TextPosition position);

std::size_t columnOfPreviousWord(std::string_view line, std::size_t column);
std::size_t columnOfNextWord(std::string_view line, std::size_t column);
