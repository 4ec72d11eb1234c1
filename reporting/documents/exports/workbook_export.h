#pragma once

#include <ostream>

#include "reporting/documents/exports/export_table.h"
#include "reporting/documents/exports/text_export.h"

namespace reporting {

// An Office Open XML workbook (.xlsx) with one sheet. Numbers and dates are values there, to compute with,
// and look as their objects have it. The stream must be one that can go back to an earlier place. Throws a
// length_error when a sheet can't have so many rows.
void exportAsWorkbook(std::ostream& output, const ExportTable& table, ColumnNames names = ColumnNames::first);

}  // namespace reporting
