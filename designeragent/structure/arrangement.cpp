#include "designeragent/structure/arrangement.h"

#include <algorithm>

#include "designeragent/structure/arranging/group_arrangement.h"
#include "designeragent/structure/arranging/sheet_packing.h"

// Joined tables, group by group. Returns where the lowest one ends.
static int placeGroups(std::vector<TableShape>& tables, const std::vector<JoinShape>& joins, int gridUnit,
                       int top) {
    constexpr double effort = 6e8;  // about the nanoseconds that the search for a good order may take
    std::vector<JoinedTables> groups = joinedGroups(tables, joins, gridUnit);
    std::vector<ArrangedGroup> arranged;
    std::vector<DrawingPoint> sizes;
    std::size_t tableCount = 0;
    for (const JoinedTables& group : groups) tableCount += group.tables.size();
    for (const JoinedTables& group : groups) {
        double share = double(group.tables.size()) / double(tableCount);
        arranged.push_back(arrangedGroup(group, effort * share));
        sizes.push_back({arranged.back().width + 4 * gridUnit, arranged.back().height + gridUnit});
    }
    std::vector<DrawingPoint> corners = packedOnSheet(sizes, gridUnit);
    int bottom = top;
    for (std::size_t number = 0; number < groups.size(); number++) {
        for (std::size_t i = 0; i < groups[number].tables.size(); i++) {
            TableShape& table = tables[groups[number].tables[i].place];
            DrawingPoint place = corners[number] + arranged[number].places[i];
            table.x = gridUnit + place.x;
            table.y = top + place.y;
            table.isPlaced = true;
        }
        bottom = std::max(bottom, top + corners[number].y + arranged[number].height);
    }
    return bottom;
}

// Rows of tables from y on, about as wide as what is there already.
static void placeInRows(std::vector<TableShape>& tables, int gridUnit, int y) {
    int rightmost = 0;
    for (const TableShape& table : tables) {
        if (table.isPlaced) rightmost = std::max(rightmost, table.x + table.width + 4 * gridUnit);
    }
    int rowWidth = std::max(50 * gridUnit, rightmost);
    int x = gridUnit, rowHeight = 0;
    for (TableShape& table : tables) {
        if (table.isPlaced) continue;
        table.x = x;
        table.y = y;
        table.isPlaced = true;
        rowHeight = std::max(rowHeight, table.Height() + 3 * gridUnit / 2);
        if (x < rowWidth) {
            x += table.width + 4 * gridUnit;
        } else {
            x = gridUnit;
            y = snapped(y + rowHeight + gridUnit - 1, gridUnit);
            rowHeight = 0;
        }
    }
}

void arrangeTables(std::vector<TableShape>& tables, const std::vector<JoinShape>& joins, int gridUnit) {
    for (TableShape& table : tables) table.isPlaced = false;
    placeNewTables(tables, joins, gridUnit);
}

void placeNewTables(std::vector<TableShape>& tables, const std::vector<JoinShape>& joins, int gridUnit) {
    int lowest = 0;
    for (const TableShape& table : tables) {
        if (table.isPlaced) lowest = std::max(lowest, table.y + table.Height() + 3 * gridUnit / 2);
    }
    int bottom = placeGroups(tables, joins, gridUnit, snapped(std::max(lowest, 1) + gridUnit - 1, gridUnit));
    placeInRows(tables, gridUnit, snapped(bottom + gridUnit - 1, gridUnit));
}
