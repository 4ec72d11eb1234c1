#pragma once

#include <cstddef>
#include <optional>
#include <utility>
#include <vector>

namespace reporting {

// Two tables that a join connects, by their places among all tables, and to which of them it may lead.
struct JoinEnds {
    std::size_t left, right;
    bool leadsLeft = true, leadsRight = true;
};

struct JoinTree {
    std::vector<std::size_t> joins;      // by their places, in order
    std::size_t distance = 0;            // from the first table to each of the others, added up
    std::optional<std::size_t> apart{};  // one that no way leads to
};

enum class TreeOrder {
    fewestJoins,   // and of these the nearest tables
    nearestTables  // each of them, whatever else is wanted, and then the fewest joins
};

// Joins that lead from the first of some tables to the others. Of equal ones, those count that come earlier.
JoinTree connectTables(std::size_t tableCount, const std::vector<JoinEnds>& joins,
                       const std::vector<std::size_t>& tables, TreeOrder order = TreeOrder::fewestJoins);

}  // namespace reporting
