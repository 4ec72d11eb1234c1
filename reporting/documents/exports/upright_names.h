#pragma once

#include <vector>

#include "reporting/documents/exports/column_need.h"

namespace reporting {

// Lengths are in letters' heights.
constexpr double longestUprightLine = 9;

// Which columns, such as days, ticks and marks, leave most of the room below their names blank.
std::vector<bool> columnsOfUprightNames(const std::vector<ColumnNeed>& needs, double letterSize);

ColumnNeed withUprightName(ColumnNeed need, double letterSize);

}  // namespace reporting
