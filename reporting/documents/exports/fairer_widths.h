#pragma once

#include <functional>
#include <vector>

#include "reporting/documents/exports/column_need.h"
#include "reporting/documents/exports/page_columns.h"

namespace reporting {

// Where the last page holds a few rows alone, columns that hardly need it give some room to those whose texts
// make rows high, until that page is saved or nothing more is gained.
PageColumns withFairerWidths(const PageColumns& usual, const std::vector<ColumnNeed>& needs,
                             const std::function<double(const PageColumns&)>& pagesWith);

}  // namespace reporting
