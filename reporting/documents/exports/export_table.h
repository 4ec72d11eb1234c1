#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "reporting/databases/result_column.h"
#include "reporting/databases/value_formatter.h"

namespace reporting {

// The content of an export: columns of a data provider, and which of their rows.
struct ExportTable {
    std::string title;
    std::vector<const ResultColumn*> columns;
    std::vector<std::size_t> rows;
    ValueFormatter formatter = {};  // without it, number formats have no effect

    std::string ShownText(std::size_t column, std::size_t row) const;  // by the number format of the column
    // The number format of the column. Empty: there is none, or it doesn't fit the values.
    std::string FormatOf(std::size_t column) const;
    bool HasLongNumbers(std::size_t column) const;  // more digits than spreadsheets keep
    bool FitsEngine() const;                        // names and texts can be written in code page 1252
};

// With all rows.
ExportTable wholeTable(std::string title, const std::vector<ResultColumn>& columns);

}  // namespace reporting
