#pragma once

#include <cstddef>
#include <string_view>

namespace reporting {

// How formats that others lay out show texts in several lines. Lengths are in letters' heights.

// Programs differ in where they end lines: only at blanks, or within links and double names too.
using EndOfPart = std::size_t (*)(std::string_view text);
std::size_t endOfWord(std::string_view text);
std::size_t endOfPart(std::string_view text);
std::size_t endOfOtherPart(std::string_view text);

struct WrappedText {
    double lines = 1, widestLine = 0;
};
WrappedText wrapped(std::string_view line, double room, bool isBold, EndOfPart endOf);

double linesOf(std::string_view text, double room, bool isBold);  // in the program that needs most

double widestWord(std::string_view name);  // which is bold

}  // namespace reporting
