#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "reporting/documents/exports/export_table.h"

namespace reporting {

// How wide a column wants to be, in any unit.
struct ColumnNeed {
    double whole = 0;  // with every text on one line
    double least = 0;  // so that no word is broken, and no number or date
};

// The texts of a column that need most room: whoever knows the font measures these alone.
struct WidestTexts {
    std::vector<std::string> lines, words;
};

WidestTexts widestTextsOf(const ExportTable& table, std::size_t column);
WidestTexts widestTextsIn(const std::string& text);  // which may wrap, as titles do

// For formats that others lay out: in an ordinary font of this size, with the name of the column.
ColumnNeed estimatedNeed(const ExportTable& table, std::size_t column, double letterSize);

}  // namespace reporting
