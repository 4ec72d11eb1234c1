#pragma once

#include <map>
#include <string>
#include <vector>

#include "reporting/universe/query_joins.h"

// Errors for users, thrown as QueryError, when the joins of a universe don't serve a query.
namespace reporting {

// No context joins all of the tables. `objects` tells which object needs each table.
[[noreturn]] void refuseUnconnected(const Universe& universe, const QueryJoins& joins,
                                    const AskedTables& asked,
                                    const std::map<ElementId, std::string>& objects);

// Several trees of joins serve the query, and no rule prefers one.
[[noreturn]] void refuseAmbiguous(const Universe& universe, const AskedTables& asked,
                                  const std::vector<JoinTree>& trees);

// Refuses a query of two tables where the rows of one lead to an alias of the other, but not to the other
// itself. Joins over further tables would find unrelated rows.
void requireNoAliasInPlace(const Universe& universe, const AskedTables& asked);

}  // namespace reporting
