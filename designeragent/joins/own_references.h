#pragma once

#include "reporting/universe/universe.h"

// Keys that only an alias makes join the rows that they mean.

// Those that refer to rows of their own table, as an employee's manager is an employee. Joins found for them
// read "employee.manager_id=employee.id".
bool refersToOwnTable(const reporting::JoinValues& join);

// Whether the key leads to an alias of the table already, and needs no join with the table itself.
bool isJoinedByAlias(const reporting::Universe& universe, const reporting::JoinValues& join);

// The join with a new alias, which comes into the universe: "employee.manager_id=manager.id".
reporting::JoinValues joinByAlias(reporting::Universe& universe, const reporting::JoinValues& join);
