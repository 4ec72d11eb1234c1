#pragma once

#include <vector>

#include "reporting/universe/table_links.h"

// A table can be meant in several roles: the days on which something is sold and shipped, the department of
// an employee and the manager of a department. An alias gives a role a name.
namespace reporting {

// The table whose key the joins compare. Where nothing tells, it is the one that stands last.
ElementId referredTable(const Universe& universe, const TableLink& link);

const JoinEnd& endBeside(const TableLink& link, ElementId table);  // the end at the other table

// Whether the key is called as its table or the column that it leads to: film or film_id, for films.
bool tellsItsTable(const Universe& universe, const TableLink& link);

// The table itself, or that which it is an alias of: always a table of the database.
ElementId sourceOfAlias(const Universe& universe, ElementId table);

}  // namespace reporting
