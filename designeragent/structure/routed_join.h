#pragma once

#include <algorithm>
#include <array>
#include <cstdlib>
#include <vector>

#include "designeragent/structure/join_shape.h"
#include "designeragent/structure/line_map.h"

// What the way of a join at right angles depends on.
struct RoutedJoin {
    struct End {
        std::size_t table;
        bool leavesLeft;
        int edge, anchor;  // x of the table's edge, and of the first place for an upright part
        std::vector<int> columns, rows;
        int highest, lowest;  // of the rows
    };

    RoutedJoin(const JoinShape& shape, const std::vector<TableShape>& tables, int gridUnit);

    std::array<End, 2> ends;
    JoinShape::Way way;

    int Top() const { return std::min(ends[0].highest, ends[1].highest); }
    int Bottom() const { return std::max(ends[0].lowest, ends[1].lowest); }
    int Length() const { return Bottom() - Top() + std::abs(ends[0].anchor - ends[1].anchor); }
    bool IsAtOneSide() const { return ends[0].leavesLeft == ends[1].leavesLeft; }
    bool RunsBetween() const {  // its tables
        return !IsAtOneSide() && ends[1].leavesLeft == (ends[0].anchor < ends[1].anchor);
    }

    bool MeetsAtATable(const RoutedJoin& other) const;
    // Columns that a table doesn't show have their joins at the same place too.
    bool SharesAColumn(const RoutedJoin& other) const;

    // Calls `visit(kind, box)` for each part that the line would have on a way.
    template <class Visit>
    void ForEachPart(const JoinShape::Way& taken, Visit visit) const {
        using enum LineMap::Kind;
        const auto& [first, second] = taken.elbows;
        for (std::size_t end : {0, 1}) {
            int elbow = taken.elbows[end];
            for (int y : ends[end].rows)
                visit(horizontal, DrawingBox::Between({ends[end].edge, y}, {elbow, y}));
            if (first != second) visit(vertical, UprightPart(end, elbow, taken.middle));
        }
        if (first != second)
            visit(horizontal, DrawingBox::Between({first, taken.middle}, {second, taken.middle}));
        else if (Top() != Bottom())
            visit(vertical, DrawingBox{first, Top(), first, Bottom()});
    }
    DrawingBox UprightPart(std::size_t end, int x, int y) const {  // from its rows to a height
        return {x, std::min(ends[end].highest, y), x, std::max(ends[end].lowest, y)};
    }
};
