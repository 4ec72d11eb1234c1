#pragma once

#include <ostream>

#include "reporting/documents/exports/export_table.h"
#include "reporting/documents/exports/text_export.h"

namespace reporting {

// A worksheet of Lotus 1-2-3 (.wk1). Throws a length_error for too many rows or too long texts. False: code
// page 850 lacks some characters, which became question marks.
bool exportAsWorksheet(std::ostream& output, const ExportTable& table,
                       ColumnNames names = ColumnNames::first);

}  // namespace reporting
