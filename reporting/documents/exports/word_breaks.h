#pragma once

#include <string>
#include <string_view>

namespace reporting {

// Lines may end behind them within words.
constexpr std::string_view zeroWidthBlank = "\u200b";

// Names in databases have "_" for blanks.
std::string nameWithBreaks(std::string_view name, std::string_view atBreak);

// Whose pieces, such as "anna.schmidt@" and "example.org", may stand on several lines.
bool isLongAddress(std::string_view word);
std::string_view takePieceOfAddress(std::string_view& word);

// Addresses and other words that are wider than a line, which is measured in letters' heights, end it behind
// "@" or "/", and where that isn't enough, behind their other marks.
std::string textWithBreaks(std::string_view text, double room, bool isBold);

}  // namespace reporting
