/*
 * Gives a place to tables that have none, walking breadth-first along the joins from the placed
 * tables. A table placed on the way serves as a neighbour for the next, so a chain is placed link
 * by link. Each goes where the total length of the lines to its placed neighbours is least, among
 * the columns and heights that TakenPlaces offers. A new table is added there before the next one
 * is placed.
 */
#include "designeragent/structure/joined_places.h"

#include <algorithm>
#include <limits>

#include "designeragent/structure/taken_places.h"

namespace {

// A join's line from a new table to a placed one.
struct LineToPlaced {
    DrawingBox box;
    int level;  // of the new table's upper edge, with which the line runs straight

    // With a box from 100 to 200, a width of 50 and a gap of 30, x = 240 gives 40, but x = 150
    // gives 90.
    int LengthAcross(int x, int width, int gap) const {
        int distance = std::max(x - box.right, box.left - x - width);
        return distance >= gap ? distance : 3 * gap;  // one below the other, the line goes round them
    }
};

// Needs at least one line, as it reads the middle one.
void place(TableShape& table, std::vector<LineToPlaced> lines, const TakenPlaces& taken, int gridUnit) {
    std::ranges::sort(lines, {}, &LineToPlaced::level);
    // The middle level keeps the sum of the vertical distances small, and a single far neighbour
    // doesn't pull the table away.
    int wish = std::max(gridUnit, snapped(lines[lines.size() / 2].level, gridUnit));
    DrawingBox size = table.BoxWithCount().MovedBy({-table.x, -table.y});
    std::int64_t shortest = std::numeric_limits<std::int64_t>::max();
    for (int x : taken.ColumnsFor(table.width)) {
        std::int64_t length = 0;
        for (const LineToPlaced& line : lines) length += line.LengthAcross(x, table.width, taken.Gap());
        // The height can only add to the length, so this column can't win any more. On a tie the
        // earlier column stays.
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
    std::vector<DrawingBox> boxes;
    for (const TableShape& table : tables) {
        if (table.isPlaced) boxes.push_back(table.BoxWithCount());
    }
    for (const NoteShape& note : notes) boxes.push_back(note.Box());
    TakenPlaces taken(std::move(boxes), gridUnit);
    std::vector<std::size_t> reached;
    std::vector<bool> isReached;
    for (const TableShape& table : tables) {
        if (table.isPlaced) reached.push_back(isReached.size());
        isReached.push_back(table.isPlaced);
    }
    // The loop appends to `reached`, so it goes by index.
    for (std::size_t next = 0; next < reached.size(); next++) {
        TableShape& table = tables[reached[next]];
        std::vector<LineToPlaced> lines;
        for (const Way& way : ways[reached[next]]) {
            const TableShape& other = tables[way.to->table];
            // Marked as soon as it is queued, so that no table is queued twice.
            if (!isReached[way.to->table]) reached.push_back(way.to->table);
            isReached[way.to->table] = true;
            if (!other.isPlaced) continue;
            // If the row is 45 below the table's upper edge and the other row is at 200, the level
            // is 155.
            int rise = table.RowCentreY(way.from->columns[0]) - table.y;
            lines.push_back({other.Box(), other.RowCentreY(way.to->columns[0]) - rise});
        }
        if (table.isPlaced) continue;
        // There is a line here, because the table that queued this one has a place by now.
        place(table, std::move(lines), taken, gridUnit);
        taken.Add(table.BoxWithCount());
    }
}
