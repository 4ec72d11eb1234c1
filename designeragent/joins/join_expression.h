#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "reporting/universe/universe.h"

// In the order in which the settings number them.
constexpr std::array<std::string_view, 6> joinComparisons = {"=", "!=", ">", "<", ">=", "<="};

struct JoinedColumns {
    std::string table{};
    std::vector<std::string> columns{};
};

// The text of a join that compares the columns that were chosen on both sides: equal names with each other,
// the rest in their order, three columns by "between". Empty: there are fewer than two.
std::string buildJoinExpression(const reporting::Universe& universe, JoinedColumns left, JoinedColumns right,
                                std::string_view comparison);

// The join that compares the columns of both ends, one by one.
reporting::JoinValues joinOfEqualColumns(const reporting::Universe& universe,
                                         std::array<reporting::JoinEnd, 2> ends);
