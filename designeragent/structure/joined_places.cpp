#include "designeragent/structure/joined_places.h"

#include <algorithm>
#include <limits>
#include <optional>

namespace {

// What stands in the drawing, from top to bottom.
class TakenPlaces {
public:
    TakenPlaces(const std::vector<TableShape>& tables, const std::vector<NoteShape>& notes, int unit)
        : gridUnit(unit) {
        for (const TableShape& table : tables) {
            if (table.isPlaced) boxes.push_back(table.BoxWithCount());
        }
        for (const NoteShape& note : notes) boxes.push_back(note.Box());
        std::ranges::sort(boxes, {}, &DrawingBox::top);
    }

    void Add(const DrawingBox& box) {
        boxes.insert(std::ranges::upper_bound(boxes, box.top, {}, &DrawingBox::top), box);
    }

    int Gap() const { return 4 * gridUnit; }  // beside a table, for the lines of its joins

    // The left edges at which a table just fits beside another one, or stands in line with it.
    std::vector<int> ColumnsFor(int width) const {
        std::vector<int> columns;
        for (const DrawingBox& box : boxes) {
            for (int x : {box.left, box.right + Gap() + gridUnit - 1, box.left - Gap() - width}) {
                if (x >= gridUnit) columns.push_back(snapped(x, gridUnit));
            }
        }
        std::ranges::sort(columns);
        columns.erase(std::unique(columns.begin(), columns.end()), columns.end());
        return columns;
    }

    // The upper edge nearest to a wish at which a table covers nothing.
    int FreeHeight(int x, const DrawingBox& size, int wish) const {
        int free = gridUnit;
        std::optional<int> above;
        for (const DrawingBox& box : boxes) {
            if (box.right + Gap() <= x || x + size.right + Gap() <= box.left) continue;
            int lowest = snapped(box.top - gridUnit - size.bottom, gridUnit);
            if (free <= lowest && wish <= lowest) break;
            if (free <= lowest) above = lowest;
            free = std::max(free, snapped(box.bottom + 2 * gridUnit - 1, gridUnit));
        }
        int below = std::max(free, wish);
        return above && wish - *above < below - wish ? *above : below;
    }

private:
    int gridUnit;
    std::vector<DrawingBox> boxes;
};

// A join's line from a new table to a placed one.
struct LineToPlaced {
    DrawingBox box;
    int level;  // of the new table's upper edge, with which the line runs straight

    int LengthAcross(int x, int width, int gap) const {
        int distance = std::max(x - box.right, box.left - x - width);
        return distance >= gap ? distance : 3 * gap;  // one below the other, the line goes round them
    }
};

void place(TableShape& table, std::vector<LineToPlaced> lines, const TakenPlaces& taken, int gridUnit) {
    std::ranges::sort(lines, {}, &LineToPlaced::level);
    int wish = std::max(gridUnit, snapped(lines[lines.size() / 2].level, gridUnit));
    DrawingBox size = table.BoxWithCount().MovedBy({-table.x, -table.y});
    std::int64_t shortest = std::numeric_limits<std::int64_t>::max();
    for (int x : taken.ColumnsFor(table.width)) {
        std::int64_t length = 0;
        for (const LineToPlaced& line : lines) length += line.LengthAcross(x, table.width, taken.Gap());
        if (length >= shortest) continue;
        int y = taken.FreeHeight(x, size, wish);
        for (const LineToPlaced& line : lines) length += std::abs(y - line.level);
        if (length >= shortest) continue;
        shortest = length;
        table.x = x;
        table.y = y;
    }
    table.isPlaced = true;
}

}  // namespace

void placeBesideJoined(std::vector<TableShape>& tables, const std::vector<JoinShape>& joins,
                       const std::vector<NoteShape>& notes, int gridUnit) {
    if (std::ranges::all_of(tables, &TableShape::isPlaced)) return;
    struct Way {
        const JoinShape::End *from, *to;
    };
    std::vector<std::vector<Way>> ways(tables.size());
    for (const JoinShape& join : joins) {
        for (std::size_t end : {0, 1})
            ways[join.ends[end].table].push_back({&join.ends[end], &join.ends[1 - end]});
    }
    TakenPlaces taken(tables, notes, gridUnit);
    std::vector<std::size_t> reached;
    std::vector<bool> isReached;
    for (const TableShape& table : tables) {
        if (table.isPlaced) reached.push_back(isReached.size());
        isReached.push_back(table.isPlaced);
    }
    for (std::size_t next = 0; next < reached.size(); next++) {
        TableShape& table = tables[reached[next]];
        std::vector<LineToPlaced> lines;
        for (const Way& way : ways[reached[next]]) {
            const TableShape& other = tables[way.to->table];
            if (!isReached[way.to->table]) reached.push_back(way.to->table);
            isReached[way.to->table] = true;
            if (!other.isPlaced) continue;
            int rise = table.RowCentreY(way.from->columns[0]) - table.y;
            lines.push_back({other.Box(), other.RowCentreY(way.to->columns[0]) - rise});
        }
        if (table.isPlaced) continue;
        place(table, std::move(lines), taken, gridUnit);
        taken.Add(table.BoxWithCount());
    }
}
