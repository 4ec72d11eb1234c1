#pragma once

#include <ostream>
#include <string>
#include <vector>

#include "reporting/documents/exports/export_table.h"

namespace reporting {

// A PDF file of A4 pages with their numbers. Each table begins a page, which lies or is larger when the
// columns need it, and has the names of its columns on every page. False: some letters are boxes, as no font
// of this machine has them.
bool exportAsPdf(std::ostream& output, const std::string& title, const std::vector<ExportTable>& tables);

}  // namespace reporting
