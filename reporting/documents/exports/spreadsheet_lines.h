#pragma once

#include <string_view>

namespace reporting {

// Of a text without line ends, as LibreOffice Calc breaks it. Lengths are in letters' heights.
double linesInSpreadsheet(std::string_view text, double room, bool isBold);

}  // namespace reporting
