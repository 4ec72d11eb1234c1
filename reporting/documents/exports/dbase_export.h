#pragma once

#include <ostream>

#include "reporting/documents/exports/export_table.h"

namespace reporting {

// A dBASE table (.dbf). Names of columns are cut to ten characters. Throws a length_error for texts that are
// too long. False: code page 1252 lacks some characters, which became question marks.
bool exportAsDbase(std::ostream& output, const ExportTable& table);

}  // namespace reporting
