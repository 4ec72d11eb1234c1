#pragma once

#include <string>
#include <vector>

#include "reporting/documents/exports/screen_columns.h"

namespace reporting {

// Each row of a web page's table has lines for the columns that don't stand beside each other, as CSS. The
// room is in letters' heights. The cells' names are in --name.
std::string htmlRowsWithLinesBelow(const std::vector<ScreenColumn>& columns, const ScreenColumns& layout,
                                   const std::string& section, double room);

}  // namespace reporting
