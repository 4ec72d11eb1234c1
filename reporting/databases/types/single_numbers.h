#pragma once

#include <set>
#include <vector>

#include "reporting/databases/connection.h"
#include "reporting/databases/query/query.h"
#include "reporting/universe/universe.h"

namespace reporting {

// The objects in conditions whose database keeps numbers of seven digits or so, as REAL of PostgreSQL and
// FLOAT of MariaDB do: 1.55 is a little less there, and equals 1.55 only once that is written so too.
std::set<ElementId> comparedSingles(const std::vector<Query>& queries, const Universe& universe,
                                    Connection& connection);

}  // namespace reporting
