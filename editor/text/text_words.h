#pragma once

#include <string>
#include <string_view>

#include "editor/text/text_lines.h"

// Blanks and punctuation divide words; "_" and all characters beyond ASCII belong to them.
std::string wordAt(const TextLines& lines, TextPosition position);

// With what it belongs to, such as "order.price". It begins with a dot where that is no name.
std::string memberAt(const TextLines& lines, TextPosition position);

// What a double-click selects: the word and the blanks behind it.
TextRange wordRangeAt(const TextLines& lines, TextPosition position);

std::size_t columnOfPreviousWord(std::string_view line, std::size_t column);
std::size_t columnOfNextWord(std::string_view line, std::size_t column);
