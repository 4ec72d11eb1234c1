#pragma once

#include <functional>
#include <vector>

#include "reporting/universe/key_graph.h"

namespace reporting {

// Tables whose keys lead to the same two others, all as near: sales and refunds to customers and products.
// Nothing tells then about which of them "customers and products" is. None of them leads to all the others,
// as the lines of an order do to the order. Texts aren't among them by what they merely mention, as
// translators.
struct EqualStarts {
    std::vector<KeyGraph::Place> starts;
    KeyGraph::Place joined[2];
};

// Each set of starts comes once, with the first two tables that they join.
std::vector<EqualStarts> findEqualStarts(const Universe& universe, KeyGraph graph);

}  // namespace reporting
