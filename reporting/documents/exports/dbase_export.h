#pragma once

#include <ostream>

#include "reporting/documents/exports/export_table.h"

namespace reporting {

// A table of dBASE (.dbf). Names of columns have at most ten letters there, so long ones are cut. Throws a
// length_error for texts that it can't hold. False: some letters became question marks.
bool exportAsDbase(std::ostream& output, const ExportTable& table);

}  // namespace reporting
