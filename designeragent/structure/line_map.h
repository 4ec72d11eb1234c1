#pragma once

#include <cstdint>
#include <vector>

#include "designeragent/structure/drawing_geometry.h"

// An index of the drawing by places, which finds quickly what is near one: tables, and parts of lines that
// run straight up or across.
class LineMap {
public:
    enum class Kind { table, vertical, horizontal };
    struct Item {
        Kind kind;
        std::size_t owner;  // the place of the table or join
        DrawingBox box;
    };

    LineMap(const DrawingBox& reach, int gridUnit);

    void Add(const Item& item);
    void Remove(const Item& item);

    // Calls `visit(item, common)` once for each item that meets the box, with what they have in common, until
    // it answers false.
    template <class Visit>
    void ForEachAt(const DrawingBox& box, Visit visit) const {
        Cells cells = CellsOf(box);
        for (int row = cells.top; row <= cells.bottom; row++) {
            for (int column = cells.left; column <= cells.right; column++) {
                for (const Item& item : items[PlaceOf(column, row)]) {
                    if (!item.box.Meets(box)) continue;
                    DrawingBox common = item.box.CommonWith(box);
                    // An item stands in several cells, and counts in the one where the common part begins.
                    if (ColumnAt(common.left) == column && RowAt(common.top) == row && !visit(item, common))
                        return;
                }
            }
        }
    }

private:
    using Cells = DrawingBox;  // by their numbers

    // A damaged file may have places so far from each other that their distance needs more than 32 bits.
    int ColumnAt(std::int64_t x) const {
        return int(std::clamp<std::int64_t>((x - origin.x) / cellSize, 0, columnCount - 1));
    }
    int RowAt(std::int64_t y) const {
        return int(std::clamp<std::int64_t>((y - origin.y) / cellSize, 0, rowCount - 1));
    }
    Cells CellsOf(const DrawingBox& box) const {
        return {ColumnAt(box.left), RowAt(box.top), ColumnAt(box.right), RowAt(box.bottom)};
    }
    std::size_t PlaceOf(int column, int row) const {
        return std::size_t(row) * std::size_t(columnCount) + std::size_t(column);
    }

    DrawingPoint origin;
    int cellSize, columnCount, rowCount;
    std::vector<std::vector<Item>> items;  // of each cell
};
