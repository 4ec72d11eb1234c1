#pragma once

#include <string>

#include "reporting/documents/exports/export_table.h"

namespace reporting {

// How the columns of a web page's table stand beside each other, on screens and on paper, as CSS. The table
// is in the section of this name.
std::string htmlColumnStyle(const ExportTable& table, const std::string& name);

}  // namespace reporting
