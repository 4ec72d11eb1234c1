#pragma once

#include <cstddef>
#include <optional>
#include <utility>
#include <vector>

namespace reporting {

// Two tables that a join connects, by their places among all tables.
struct JoinEnds {
    std::size_t left, right;
};

struct JoinTree {
    std::vector<std::size_t> joins;                            // by their places, in order
    std::optional<std::pair<std::size_t, std::size_t>> apart;  // two tables that no way connects
};

// The fewest joins that connect some of the tables. Where several ways are as short, earlier joins win.
JoinTree connectTables(std::size_t tableCount, const std::vector<JoinEnds>& joins,
                       const std::vector<std::size_t>& tables);

}  // namespace reporting
