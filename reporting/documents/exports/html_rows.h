#pragma once

#include <string>
#include <vector>

#include "reporting/documents/exports/columns_below.h"

namespace reporting {

// Each row of a web page's table has lines for the columns that don't stand beside each other, as CSS. The
// cells' names are in --name.
std::string htmlRowsWithLinesBelow(const std::vector<double>& widths, const ColumnsBelow& below,
                                   const std::string& section);

}  // namespace reporting
