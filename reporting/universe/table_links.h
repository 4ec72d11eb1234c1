#pragma once

#include <array>
#include <optional>
#include <vector>

#include "reporting/universe/universe.h"

namespace reporting {

// Whether it connects two tables. A join with a single table only restricts it.
bool connectsTables(const JoinValues& join);

// Joins between the same two tables that hold together, as a key of two columns may have two. Those in
// different roles are links of their own: the days on which something is ordered and shipped, or the
// department of an employee and the manager of a department.
struct TableLink {
    std::array<ElementId, 2> tables{};
    std::vector<const Join*> joins{};  // those that other roles need too stand last

    ElementId Beside(ElementId table) const { return tables[tables[0] == table]; }
    bool HasSameTables(const TableLink& other) const;
};

// In the order of their first joins.
std::vector<TableLink> linksOf(const Universe& universe, const std::vector<const Join*>& joins);
std::vector<TableLink> linksOf(const Universe& universe);

// Whether a row of the other table has one row of this one at most, by cardinalities or else by keys. When
// nothing tells, it may have several.
bool leadsToOne(const Universe& universe, const TableLink& link, ElementId table);

// These tables, and all of which a row of theirs has one at most, whichever of the links lead there.
std::vector<ElementId> tablesAbove(const Universe& universe, const std::vector<TableLink>& links,
                                   std::vector<ElementId> tables);

// Whether rows that these links join fulfil the other one as well: a delivery and an order that belong to the
// same line belong together.
bool imply(const Universe& universe, const std::vector<TableLink>& links, const TableLink& other);

// The joins that hold together with this one. `replaced` is the stored join whose place it takes, if any.
std::vector<const Join*> joinsBeside(const Universe& universe, const JoinValues& join,
                                     ElementId replaced = 0);

}  // namespace reporting
