#pragma once

#include <cstddef>
#include <string>
#include <vector>

namespace reporting {

// A table as FROM names it, and what always restricts its rows.
struct FromTable {
    std::string text;  // "region", or "country supplier_country" for an alias
    std::vector<std::string> restrictions = {};
};

enum class OptionalEnd { none, left, right };  // the table whose rows may be missing

struct FromJoin {
    std::size_t left, right;  // places of the tables
    std::string condition;
    OptionalEnd optional = OptionalEnd::none;
};

struct FromClause {
    std::string text;
    std::vector<std::string> where;  // restrictions that belong into the WHERE clause
    std::size_t start = 0;           // the place of the table whose rows are never missing
};

// Joins the tables, which the joins connect as a tree, one after another. Where a table is optional, so is
// all that is reached through it. When rows of several tables stay without a match, there is a clause for
// each of them, and the rows of all clauses belong together.
std::vector<FromClause> fromClauses(const std::vector<FromTable>& tables, const std::vector<FromJoin>& joins);

}  // namespace reporting
