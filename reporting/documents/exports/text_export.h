#pragma once

#include <ostream>
#include <vector>

#include "reporting/documents/exports/export_table.h"

// Text files with a line for each row, which ends with CR LF. They are in code page 1252, as macros read
// files, or in UTF-8 with a byte order mark where that code page lacks a character. Dates are written as
// 2023-01-09, numbers as 1234.5, and missing values as empty texts.
namespace reporting {

enum class ColumnNames { first, none };

// Columns are separated by tabs, and tables by an empty line. Tabs and line breaks within values become
// spaces.
void exportAsText(std::ostream& output, const std::vector<ExportTable>& tables,
                  ColumnNames names = ColumnNames::first);

// Columns are separated by commas, and values quoted as in RFC 4180.
void exportAsCsv(std::ostream& output, const ExportTable& table, ColumnNames names = ColumnNames::first);

}  // namespace reporting
