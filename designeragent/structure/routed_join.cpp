/*
 * Collects from a drawn join what its route depends on, and tells whether two joins touch at a
 * table.
 */
#include "designeragent/structure/routed_join.h"

RoutedJoin::RoutedJoin(const JoinShape& shape, const std::vector<TableShape>& tables, int gridUnit)
    : way{{shape.ends[0].elbow, shape.ends[1].elbow}, shape.handle.y} {
    for (std::size_t number : {0, 1}) {
        const JoinShape::End& drawn = shape.ends[number];
        End& end = ends[number];
        end.table = drawn.table;
        end.leavesLeft = drawn.leavesLeft;
        end.edge = shape.EdgePoint(number, 0, tables).x;
        // The anchor is one grid unit outside the table: an edge at 200 gives 190 on the left with
        // a unit of 10.
        end.anchor = end.edge + (end.leavesLeft ? -gridUnit : gridUnit);
        end.columns = drawn.columns;
        for (int column : drawn.columns) end.rows.push_back(tables[drawn.table].RowCentreY(column));
        // y grows downwards, so the highest row has the smallest y. Both calls need at least one
        // column.
        end.highest = std::ranges::min(end.rows);
        end.lowest = std::ranges::max(end.rows);
    }
}

// Compares all four pairs of ends, by the list that `places` selects. The side on which a line
// leaves doesn't matter.
static bool haveCommonEnd(const RoutedJoin& one, const RoutedJoin& other,
                          std::vector<int> RoutedJoin::End::*places) {
    return std::ranges::any_of(one.ends, [&](const RoutedJoin::End& end) {
        return std::ranges::any_of(other.ends, [&](const RoutedJoin::End& otherEnd) {
            return end.table == otherEnd.table &&
                   std::ranges::find_first_of(end.*places, otherEnd.*places) != (end.*places).end();
        });
    });
}

bool RoutedJoin::MeetsAtATable(const RoutedJoin& other) const {
    return haveCommonEnd(*this, other, &End::rows);
}

bool RoutedJoin::SharesAColumn(const RoutedJoin& other) const {
    return haveCommonEnd(*this, other, &End::columns);
}
