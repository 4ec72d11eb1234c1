#pragma once

#include <cstddef>
#include <vector>

#include "reporting/universe/join_graph.h"

// Not every loop is a fault. Where each sale has a region, and a client who has one too, questions for sales
// by region follow the key of the sale, as the nearest way counts. Others leave something open: two ways are
// as near, joins lead round in a ring, or several tables lead to the same ones.
namespace reporting {

// Among all joins, or those of a context. Without all cardinalities nothing tells, so such loops are open
// too.
std::vector<JoinLoop> findUndecidedLoops(const Universe& universe, std::size_t most = 500);
std::vector<JoinLoop> findUndecidedLoops(const Universe& universe, const std::vector<ElementId>& joins);

// Those that no contexts solve.
std::vector<JoinLoop> findOpenLoops(const Universe& universe, std::size_t most = 500);

}  // namespace reporting
