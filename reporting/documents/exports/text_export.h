#pragma once

#include <string>

#include "reporting/documents/exports/export_table.h"

// Exports that macros and spreadsheets read line by line, in code page 1252 with CR LF. Dates are written as
// 2023-01-09, numbers with "." and no grouping, and a missing value is empty.
namespace mavik {

enum class ColumnNames { first, none };

// Tabs stand between the columns; those within a value become blanks, and so do line ends.
std::string exportAsText(const ExportTable& table, ColumnNames names = ColumnNames::first);

// Commas stand between the columns; a value that holds one is put in quotation marks.
std::string exportAsCsv(const ExportTable& table, ColumnNames names = ColumnNames::first);

}  // namespace mavik
