#pragma once

#include <vector>

#include "reporting/universe/open_loops.h"

namespace reporting {

// Contexts for tables whose rows join the same others, as sales and refunds do. They are proposed once no
// alias is missing, and only those that the universe lacks.
//
// Each has all joins that the keys of its table lead to. A table that needs joins of several contexts has one
// of its own, so that every question finds the joins that it had before. All other joins stay in none.
std::vector<ContextValues> proposeContexts(const Universe& universe);
std::vector<ContextValues> proposeContexts(const Universe& universe, const std::vector<OpenLoop>& loops);

}  // namespace reporting
