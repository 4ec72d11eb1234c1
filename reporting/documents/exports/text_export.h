#pragma once

#include <ostream>
#include <vector>

#include "reporting/documents/exports/export_table.h"

// Exports that macros and spreadsheets read line by line, with CR LF. They are in code page 1252, as macros
// read files, or in UTF-8 with a byte order mark when that has not all their letters. Dates are written as
// 2023-01-09, numbers with "." and no grouping, and a missing value is empty.
namespace reporting {

enum class ColumnNames { first, none };

// Tabs stand between the columns; those within a value become blanks, and so do line ends. An empty line
// stands between tables.
void exportAsText(std::ostream& output, const std::vector<ExportTable>& tables,
                  ColumnNames names = ColumnNames::first);

// Commas stand between the columns; a value that holds one is put in quotation marks.
void exportAsCsv(std::ostream& output, const ExportTable& table, ColumnNames names = ColumnNames::first);

}  // namespace reporting
