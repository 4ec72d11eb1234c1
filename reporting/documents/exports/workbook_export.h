#pragma once

#include <string>

#include "reporting/documents/exports/export_table.h"
#include "reporting/documents/exports/text_export.h"

namespace reporting {

// An Office Open XML workbook (.xlsx) with one sheet. Numbers and dates are values there, to compute with,
// and look as their objects have it. Throws a length_error for what a sheet can't hold, and a system_error
// when the file can't be written.
void exportAsWorkbook(const std::string& path, const ExportTable& table,
                      ColumnNames names = ColumnNames::first);

}  // namespace reporting
