#pragma once

#include <string>

#include "reporting/documents/exports/export_table.h"
#include "reporting/documents/exports/text_export.h"

namespace reporting {

// An Office Open XML workbook (.xlsx) with one sheet, in which numbers and dates are values. Throws a
// length_error for too many rows or too long texts, and a system_error when the file can't be written.
void exportAsWorkbook(const std::string& path, const ExportTable& table,
                      ColumnNames names = ColumnNames::first);

}  // namespace reporting
