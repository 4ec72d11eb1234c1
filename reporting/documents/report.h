#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace reporting {

// Shows only the rows of the data provider for which the formula is true.
struct ReportFilter {
    std::string column;
    std::string formula;

    bool operator==(const ReportFilter&) const = default;
};

// A page of a document: a table of all columns of one data provider.
struct Report {
    std::uint32_t id = 0;  // its own in the document
    std::string name;
    std::uint32_t dataProvider = 0;  // 0: none, and an empty page
    std::vector<ReportFilter> filters = {};
    std::string style = {};  // CSS that its web page takes in
};

}  // namespace reporting
