#pragma once

#include <cstddef>
#include <string>
#include <string_view>

// A tab is shown up to the next multiple of this many columns.
inline constexpr std::size_t tabWidth = 3;

// The column in which a character of a line is shown, and the character that is shown in a column.
std::size_t shownColumn(std::string_view line, std::size_t character);
std::size_t characterAt(std::string_view line, std::size_t shownColumn);

std::string withBlanksForTabs(std::string_view line);

std::string_view indentOf(std::string_view line);  // the blanks and tabs before its text
