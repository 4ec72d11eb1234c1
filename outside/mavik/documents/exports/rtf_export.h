#pragma once

#include <string>

#include "outside/mavik/documents/exports/export_table.h"

namespace mavik {

// A text for word processors, with the table on pages that stand upright, or lie when it has many columns.
std::string exportAsRtf(const ExportTable& table);

}  // namespace mavik
