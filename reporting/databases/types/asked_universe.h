#pragma once

#include <vector>

#include "reporting/databases/connection.h"
#include "reporting/databases/query/query.h"
#include "reporting/universe/universe.h"

namespace reporting {

// Completes a universe, for the queries that are about to be asked, with what only its database tells: the
// types of objects that have none, and how many digits of SQLite's numbers are true.
void completeFor(const std::vector<Query>& queries, Universe& universe, Connection& connection);

}  // namespace reporting
