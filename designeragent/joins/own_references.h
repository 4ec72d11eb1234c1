#pragma once

#include "reporting/universe/universe.h"

// Keys that refer to rows of their own table, as an employee's manager is an employee. Joins found for them
// read "employee.manager_id=employee.id", which only an alias of the table makes join different rows.

bool refersToOwnTable(const reporting::JoinValues& join);

// Whether the universe has such a join with an alias already.
bool isJoinedByAlias(const reporting::Universe& universe, const reporting::JoinValues& join);

// The join with a new alias, which comes into the universe: "employee.manager_id=employee2.id".
reporting::JoinValues joinByAlias(reporting::Universe& universe, const reporting::JoinValues& join);
