#pragma once

#include <cstddef>
#include <string>
#include <vector>

namespace reporting {

// A table in FROM, with the restrictions that always apply to its rows.
struct FromTable {
    std::string text;  // "region", or "country supplier_country" for an alias
    std::vector<std::string> restrictions = {};
};

enum class OptionalEnd { none, left, right };  // the table that may have no matching row

struct FromJoin {
    std::size_t left, right;  // indexes of the tables
    std::string condition;
    OptionalEnd optional = OptionalEnd::none;
};

struct FromClause {
    std::string text;
    std::vector<std::string> where;  // restrictions that belong in the WHERE clause
    std::size_t start = 0;           // index of the table whose rows are all kept
};

// Joins the tables one after another. The joins must form a tree. All tables behind an optional one are
// optional too. Where several tables keep rows without a match, each has a clause of its own, and the result
// is the union of their rows.
std::vector<FromClause> fromClauses(const std::vector<FromTable>& tables, const std::vector<FromJoin>& joins);

}  // namespace reporting
