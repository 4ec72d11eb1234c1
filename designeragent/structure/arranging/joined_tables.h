#pragma once

#include <array>
#include <vector>

#include "designeragent/structure/join_shape.h"

// Tables that hang together by joins, as far as their places depend on it.
struct JoinedTables {
    struct Table {
        std::size_t place;  // in the drawing
        int width, height;
        std::vector<std::size_t> neighbours;  // one for each join, in the order of the columns
    };
    struct Join {
        std::array<std::size_t, 2> tables;
        std::array<int, 2> rows;  // where it ends, below the upper edge of each table
    };

    int gridUnit;
    std::vector<Table> tables;
    std::vector<Join> joins;

    int SlotHeight(std::size_t table) const { return tables[table].height + 3 * gridUnit / 2; }
    JoinedTables Part(const std::vector<std::size_t>& kept) const;  // with the joins between them
};

// The groups of those tables that have no place yet, without tables that stand alone. The group with the most
// joined table is the first.
std::vector<JoinedTables> joinedGroups(const std::vector<TableShape>& tables,
                                       const std::vector<JoinShape>& joins, int gridUnit);
