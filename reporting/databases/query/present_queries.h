#pragma once

#include <vector>

#include "reporting/databases/query/query.h"
#include "reporting/universe/universe.h"

namespace reporting {

// The queries with the ids that their objects and conditions have in the universe today (former_ids.h).
std::vector<Query> presentQueries(const Universe& universe, std::vector<Query> queries);

}  // namespace reporting
