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

// The fewest joins that lead from the first of some tables to the others. Of as many, those count that lead
// to each table most directly, and then earlier ones.
JoinTree connectTables(std::size_t tableCount, const std::vector<JoinEnds>& joins,
                       const std::vector<std::size_t>& tables);

}  // namespace reporting
