#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "reporting/universe/universe.h"

// The comparisons of joins. Settings keep their indexes.
constexpr std::array<std::string_view, 6> joinComparisons = {"=", "!=", ">", "<", ">=", "<="};

struct JoinedColumns {
    std::string table{};
    std::vector<std::string> columns{};
};

// The SQL text of a join that compares the chosen columns: columns with equal names with each other, the
// others in their order, and three columns with "between". Empty: there are fewer than two columns.
std::string buildJoinExpression(const reporting::Universe& universe, JoinedColumns left, JoinedColumns right,
                                std::string_view comparison);

// A join that compares the columns of both ends in pairs.
reporting::JoinValues joinOfEqualColumns(const reporting::Universe& universe,
                                         std::array<reporting::JoinEnd, 2> ends);
