#pragma once

#include <ostream>
#include <vector>

#include "reporting/documents/exports/export_table.h"

namespace reporting {

// A text for word processors. Each table begins a page; pages stand upright, or lie when a table has many
// columns.
void exportAsRtf(std::ostream& output, const std::vector<ExportTable>& tables);

}  // namespace reporting
