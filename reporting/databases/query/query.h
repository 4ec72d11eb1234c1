#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "reporting/databases/query/query_conditions.h"

namespace reporting {

struct Sort {
    std::uint32_t object = 0;
    bool isAscending = true;

    bool operator==(const Sort&) const = default;
};

// The set operator between the rows of a query and those of the queries before it; `none` is a union too.
enum class RowsOperator : std::uint8_t { unite = 1, intersect = 2, subtract = 3, none = 6 };

// What a document asks of a universe. Objects are named by their ids, so that they may be renamed and moved.
struct Query {
    std::string name = "Query";
    RowsOperator rowsOperator = RowsOperator::unite;
    std::vector<std::uint32_t> results;
    QueryConditions conditions;
    std::vector<Sort> sorts;

    bool operator==(const Query&) const = default;
};

}  // namespace reporting
