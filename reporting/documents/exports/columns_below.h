#pragma once

#include <cstddef>
#include <vector>

#include "reporting/documents/exports/screen_columns.h"

namespace reporting {

// One that stands in the lines below each row. Lengths are in letters' heights.
struct ColumnBelow {
    std::size_t column;
    double place = 0;         // how wide, also where a value is missing; 0: as wide as its name and text
    double widest = 0;        // of such a text; 0: as wide as the line
    bool isLongText = false;  // which may have lines of its own
};

struct ColumnsBelow {
    std::vector<ColumnBelow> columns = {};  // in their order: places, short texts, long ones
    double room = 0;
};

constexpr double marginOfLineBelow = 0.05;  // above and below its texts

ColumnsBelow columnsBelow(const std::vector<ScreenColumn>& columns, const std::vector<double>& widths,
                          double room);

}  // namespace reporting
