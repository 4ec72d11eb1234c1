#include "designeragent/structure/line_map.h"

LineMap::LineMap(const DrawingBox& reach, int gridUnit) : origin{reach.left, reach.top} {
    constexpr int usualCell = 8, mostCells = 250;  // in grid units, and on each side
    int longest = std::max(reach.right - reach.left, reach.bottom - reach.top);
    cellSize = std::max(usualCell * gridUnit, longest / mostCells + 1);
    columnCount = (reach.right - reach.left) / cellSize + 1;
    rowCount = (reach.bottom - reach.top) / cellSize + 1;
    items.resize(PlaceOf(0, rowCount));
}

void LineMap::Add(const Item& item) {
    Cells cells = CellsOf(item.box);
    for (int row = cells.top; row <= cells.bottom; row++) {
        for (int column = cells.left; column <= cells.right; column++)
            items[PlaceOf(column, row)].push_back(item);
    }
}

void LineMap::Remove(const Item& item) {
    Cells cells = CellsOf(item.box);
    for (int row = cells.top; row <= cells.bottom; row++) {
        for (int column = cells.left; column <= cells.right; column++) {
            std::erase_if(items[PlaceOf(column, row)], [&](const Item& other) {
                return other.kind == item.kind && other.owner == item.owner;
            });
        }
    }
}
