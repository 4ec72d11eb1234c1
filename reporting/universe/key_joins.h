#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "reporting/universe/universe.h"

namespace reporting {

// Whether a join connects two tables. All others restrict a single one.
bool connectsTables(const JoinValues& join);

// All joins between two tables that belong to the same foreign key, which may have several columns. Other
// keys between these tables are joins of their own: the days of an order and of its shipping, or the
// department of an employee and the manager of a department.
struct KeyJoin {
    std::array<ElementId, 2> tables{};
    std::vector<const Join*> joins{};
    // For each table, whether a row of the other one has at most one row of it. Cardinalities decide, or else
    // keys.
    std::array<bool, 2> isOne{};
    bool isKnown = false;  // cardinalities or keys decide
    // For each table, whether it is an alias, and the same columns of the other one also lead to its table.
    std::array<bool, 2> isAliasBeside{};

    ElementId Beside(ElementId table) const { return tables[tables[0] == table]; }
    bool Touches(ElementId table) const { return tables[0] == table || tables[1] == table; }
    std::vector<std::string> ColumnsOf(ElementId table) const;  // that its joins name
    bool LeadsToOne(ElementId table) const {
        return (isOne[0] && tables[0] == table) || (isOne[1] && tables[1] == table);
    }
    bool LeadsToAliasBeside(ElementId table) const { return isAliasBeside[tables[1] == table]; }
};

std::vector<KeyJoin> keyJoinsOf(const Universe& universe);  // in the order of their first joins

// These tables and all that many-to-one joins lead to from there.
std::vector<ElementId> tablesAbove(const std::vector<KeyJoin>& keyJoins, std::vector<ElementId> tables);

// Whether the joins of `others` follow from those of `keyJoins`: if a delivery and an order belong to the
// same line, they belong together.
bool imply(const Universe& universe, const std::vector<KeyJoin>& keyJoins,
           const std::vector<KeyJoin>& others);

// The table that a many-to-one join refers to, by its cardinality or else by the keys of the tables. 0: there
// is none, or it is unknown.
ElementId tableReferredTo(const Universe& universe, const JoinValues& join);

// The joins of the same key as this one, which may be new. `replaced` is the stored join that it replaces,
// if any.
std::vector<const Join*> joinsBeside(const Universe& universe, const JoinValues& join,
                                     ElementId replaced = 0);

}  // namespace reporting
