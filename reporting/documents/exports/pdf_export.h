#pragma once

#include <ostream>
#include <string>
#include <vector>

#include "reporting/documents/exports/export_table.h"

namespace reporting {

// Each table begins a page, and has the names of its columns on every page. False: no installed font has some
// of the characters, so they are boxes.
bool exportAsPdf(std::ostream& output, const std::string& title, const std::vector<ExportTable>& tables);

}  // namespace reporting
