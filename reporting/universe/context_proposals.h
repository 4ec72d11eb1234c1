#pragma once

#include <vector>

#include "reporting/universe/open_loops.h"

namespace reporting {

// Proposes the missing contexts for tables that refer to the same tables, as sales and refunds refer to
// customers and products. There are none as long as a loop needs an alias.
//
// The context of a table has all joins that its foreign keys lead over, directly or by other tables. If a
// table needs joins of several contexts, it gets one of its own, so that all queries still find their joins.
// All other joins are in no context.
std::vector<ContextValues> proposeContexts(const Universe& universe);
std::vector<ContextValues> proposeContexts(const Universe& universe, const std::vector<OpenLoop>& loops);

}  // namespace reporting
