#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "reporting/databases/result_column.h"
#include "reporting/databases/value_formatter.h"

namespace reporting {

// What exports write: the columns of a data provider with the rows that a report shows of them.
struct ExportTable {
    std::string title;
    std::vector<const ResultColumn*> columns;
    std::vector<std::size_t> rows;
    ValueFormatter formatter = {};  // without it, number formats have no effect

    std::string ShownText(std::size_t column, std::size_t row) const;  // as people read it
    std::string FormatOf(std::size_t column) const;                    // empty: no number format shows it
    bool HasLongNumbers(std::size_t column) const;  // so that it becomes one of texts in spreadsheets
    bool FitsEngine() const;                        // code page 1252 has all letters of the names and texts
};

ExportTable wholeTable(std::string title, const std::vector<ResultColumn>& columns);

}  // namespace reporting
