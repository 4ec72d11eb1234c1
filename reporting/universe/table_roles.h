#pragma once

#include <vector>

#include "reporting/universe/key_joins.h"

// Several foreign keys can refer to the same table: the days of an order and of its shipping, or the
// department of an employee and the manager of a department. An alias gives such a role a name.
namespace reporting {

// The table that the foreign key refers to. If that is unknown, it is the last one in the join.
ElementId referredTable(const Universe& universe, const KeyJoin& keyJoin);

const JoinEnd& endBeside(const KeyJoin& keyJoin, ElementId table);  // the end at the other table

// Whether the foreign key is named after its table, or as the column that it refers to: film or film_id, for
// films.
bool isNamedAfterTable(const Universe& universe, const KeyJoin& keyJoin);

// The table itself, or the table of an alias.
ElementId sourceOfAlias(const Universe& universe, ElementId table);

}  // namespace reporting
