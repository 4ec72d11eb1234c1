#pragma once

#include <ostream>
#include <vector>

#include "reporting/documents/exports/export_table.h"

namespace reporting {

// A document for word processors. Each table begins a page.
void exportAsRtf(std::ostream& output, const std::vector<ExportTable>& tables);

}  // namespace reporting
