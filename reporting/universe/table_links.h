#pragma once

#include <array>
#include <optional>
#include <string>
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
    std::vector<const Join*> joins{};
    std::size_t sharedJoins = 0;  // how many of them other roles need too; these stand last
    // For each table whether a row of the other one has one row of it at most, by cardinalities or else by
    // keys. Where neither tells, it may have several.
    std::array<bool, 2> isOne{};
    bool isKnown = false;  // something tells
    // For each table whether it is an alias beside its table: the same columns of the other one lead to both.
    std::array<bool, 2> isAliasBeside{};

    ElementId Beside(ElementId table) const { return tables[tables[0] == table]; }
    bool Touches(ElementId table) const { return tables[0] == table || tables[1] == table; }
    bool IsShared(const Join* join) const;
    std::vector<std::string> ColumnsOf(ElementId table) const;  // that its joins name
    bool LeadsToOne(ElementId table) const {
        return (isOne[0] && tables[0] == table) || (isOne[1] && tables[1] == table);
    }
    bool LeadsToAliasBeside(ElementId table) const { return isAliasBeside[tables[1] == table]; }
    Cardinality CardinalityOf(const JoinValues& join) const;  // as far as it belongs to these
};

// In the order of their first joins.
std::vector<TableLink> linksOf(const Universe& universe, const std::vector<const Join*>& joins);
std::vector<TableLink> linksOf(const Universe& universe);
// That which the join belongs to, or all when several share it.
TableLink linkWith(const Universe& universe, ElementId join);
std::vector<TableLink> linksWith(const Universe& universe, ElementId join);

// These tables, and all of which a row of theirs has one at most, whichever of the links lead there.
std::vector<ElementId> tablesAbove(const std::vector<TableLink>& links, std::vector<ElementId> tables);

// Whether rows that these links join fulfil the others as well: a delivery and an order that belong to the
// same line belong together.
bool imply(const Universe& universe, const std::vector<TableLink>& links,
           const std::vector<TableLink>& others);

// The table of which the join finds one row for each row of the other one, but not the other way round, by
// its cardinality or else by its columns. 0: there is none, or nothing tells.
ElementId tableReferredTo(const Universe& universe, const JoinValues& join);

// The joins that hold together with this one, which may be new. `replaced` is the stored join whose place it
// takes, if any.
std::vector<const Join*> joinsBeside(const Universe& universe, const JoinValues& join,
                                     ElementId replaced = 0);

}  // namespace reporting
