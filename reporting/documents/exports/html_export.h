#pragma once

#include <ostream>
#include <string>
#include <vector>

#include "reporting/documents/exports/export_table.h"

namespace reporting {

struct HtmlReport {
    ExportTable table;
    std::string style;  // CSS that changes how the table looks
};

// One page in UTF-8 with the reports below each other.
void exportAsHtml(std::ostream& output, const std::string& title, const std::vector<HtmlReport>& reports);

}  // namespace reporting
