#pragma once

#include <cstddef>
#include <vector>

#include "reporting/databases/result_column.h"

namespace reporting {

// The rows that a query gave, column by column.
struct ResultSet {
    std::vector<ResultColumn> columns;

    std::size_t RowCount() const { return columns.empty() ? 0 : columns.front().Count(); }
};

}  // namespace reporting
