#pragma once

#include <ostream>

#include "reporting/documents/exports/export_table.h"
#include "reporting/documents/exports/text_export.h"

namespace reporting {

// A worksheet of Lotus 1-2-3 (.wk1), which spreadsheets still read. Throws a length_error for rows or texts
// that it can't hold. False: some letters became question marks.
bool exportAsWorksheet(std::ostream& output, const ExportTable& table,
                       ColumnNames names = ColumnNames::first);

}  // namespace reporting
