#pragma once

#include <string>

#include "reporting/documents/exports/export_table.h"
#include "reporting/documents/exports/text_export.h"

namespace mavik {

// An Office Open XML workbook (.xlsx) with one sheet. Numbers and dates are values there, to compute with.
// Throws a length_error when a sheet can't have so many rows.
std::string exportAsWorkbook(const ExportTable& table, ColumnNames names = ColumnNames::first);

}  // namespace mavik
