/*
 * Builds the grid of cells and keeps each item in all cells that its box touches, so that a search
 * reads only the cells of its own box.
 */
#include "designeragent/structure/line_map.h"

LineMap::LineMap(const DrawingBox& reach, int gridUnit) : origin{reach.left, reach.top} {
    constexpr int usualCell = 8, mostCells = 250;  // in grid units, and on each side
    std::int64_t width = std::int64_t(reach.right) - reach.left,
                 height = std::int64_t(reach.bottom) - reach.top;
    // A large drawing gets larger cells instead of more: with a grid unit of 10 and a width of
    // 100000, cells are 401 wide and make 250 columns.
    cellSize = int(std::max<std::int64_t>(usualCell * gridUnit, std::max(width, height) / mostCells + 1));
    columnCount = int(width / cellSize) + 1;
    rowCount = int(height / cellSize) + 1;
    items.resize(PlaceOf(0, rowCount));
}

void LineMap::Add(const Item& item) {
    Cells cells = CellsOf(item.box);
    for (int row = cells.top; row <= cells.bottom; row++) {
        for (int column = cells.left; column <= cells.right; column++)
            items[PlaceOf(column, row)].push_back(item);
    }
}

// Needs the box that was added, or copies stay in other cells. Within these cells, other parts of
// the same kind and owner go too.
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
