#pragma once

#include <array>
#include <optional>
#include <vector>

#include "reporting/universe/universe.h"

namespace reporting {

// Whether it connects two tables. A join with a single table only restricts it.
bool connectsTables(const JoinValues& join);

// All joins between the same two tables hold together: a key of two columns may have two.
struct TableLink {
    std::array<ElementId, 2> tables{};
    std::vector<const Join*> joins{};

    ElementId Beside(ElementId table) const { return tables[tables[0] == table]; }
};

// In the order of their first joins.
std::vector<TableLink> linksOf(const std::vector<const Join*>& joins);
std::vector<TableLink> linksOf(const Universe& universe);

// Whether a row of the other table has one row of this one at most, by cardinalities or else by keys. When
// nothing tells, it may have several.
bool leadsToOne(const Universe& universe, const TableLink& link, ElementId table);

// Whether rows that these links join fulfil the other one as well: a delivery and an order that belong to the
// same line belong together.
bool imply(const Universe& universe, const std::vector<TableLink>& links, const TableLink& other);

// Two joins that end at the same column stand for two roles of a table, such as the days on which something
// is ordered and shipped. One of them needs an alias.
using JoinRoles = std::array<const Join*, 2>;
std::optional<JoinRoles> findRoles(const Universe& universe, const TableLink& link);

// The ends of the join with all columns that hold together: those of the joins beside it as well, but for
// those in another role. `replaced` is the stored join whose place it takes, if any.
std::array<JoinEnd, 2> endsWithJoinsBeside(const Universe& universe, const JoinValues& join,
                                           ElementId replaced = 0);

// The link once for each role, with the joins that hold together in it.
std::vector<TableLink> splitByRole(const Universe& universe, const TableLink& link);

}  // namespace reporting
