#pragma once

#include <functional>
#include <optional>
#include <string_view>
#include <vector>

#include "reporting/universe/universe.h"

namespace reporting {

// What an SQL text computes.
struct SqlType {
    ColumnType type = ColumnType::other;  // other: only the database knows
    // Of numbers: how many digits behind the point the columns declare for it. Nothing: one declares none.
    std::optional<int> digits{};
    bool isQuotient = false;  // it has more digits of its own
    bool isNull = false;      // it goes with any type
    bool isTruth = false;     // whether something holds, so that comparisons need parentheses around it
};

// How many digits behind the point a column declares. Nothing: it declares none.
using ColumnDigits = std::function<std::optional<int>(const Table&, const TableColumn&)>;

// The type of a text without references, as its columns, functions and signs tell it. Columns that it names
// without their table are looked for in the given ones.
SqlType typeOfSql(const Universe& universe, std::string_view sql, const std::vector<ElementId>& tables = {},
                  const ColumnDigits& digitsOf = {});

}  // namespace reporting
