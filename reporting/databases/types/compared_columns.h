#pragma once

#include <vector>

#include "reporting/databases/connection.h"
#include "reporting/databases/query/query.h"
#include "reporting/databases/query/query_surroundings.h"
#include "reporting/universe/universe.h"

namespace reporting {

// What only a server knows of the objects in conditions.
ComparedColumns comparedColumns(const std::vector<Query>& queries, const Universe& universe,
                                Connection& connection);

}  // namespace reporting
