#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace reporting {

// Hides the rows for which the formula isn't true.
struct ReportFilter {
    std::string column;
    std::string formula;

    bool operator==(const ReportFilter&) const = default;
};

// A table of all columns of one data provider.
struct Report {
    std::uint32_t id = 0;  // unique in the document
    std::string name;
    std::uint32_t dataProvider = 0;  // its id; 0: none, the report is empty
    std::vector<ReportFilter> filters = {};
    std::string style = {};  // CSS for its web page
};

}  // namespace reporting
