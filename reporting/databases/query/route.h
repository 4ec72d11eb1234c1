#pragma once

#include <string>
#include <vector>

#include "reporting/databases/query/from_clause.h"
#include "reporting/universe/key_joins.h"

namespace reporting {

// A table as FROM names it: "region", or "country supplier_country" for an alias.
std::string textInFrom(const Universe& universe, const TableValues& table);

// The tables that a SELECT needs, and the key joins that connect them as a tree.
struct Route {
    Route() = default;
    Route(std::vector<ElementId> asked, std::vector<KeyJoin> used);

    std::vector<ElementId> tables;  // first those that the query asks for
    std::vector<KeyJoin> keyJoins;
    std::vector<ElementId> optional;  // tables for an outer join, whatever the joins say
};

// Whether the joins repeat rows of these tables, as another table has several rows for one of theirs.
bool repeatsRows(const Route& route, const std::vector<ElementId>& tables);

bool isOuter(const KeyJoin& keyJoin);  // it keeps rows without a match

std::vector<FromClause> fromClauses(const Universe& universe, const Route& route);

}  // namespace reporting
