#include "designeragent/structure/arrangement.h"

#include <algorithm>
#include <functional>
#include <numeric>

namespace {

using Column = std::vector<std::size_t>;  // tables by their places in the drawing, from top to bottom

class Arrangement {
public:
    Arrangement(std::vector<TableShape>& shapes, const std::vector<JoinShape>& joinShapes, int unit)
        : tables(shapes), joins(joinShapes), gridUnit(unit), marks(shapes.size(), Mark::unvisited) {
        for (std::size_t table = 0; table < tables.size(); table++) neighbours.push_back(NeighboursOf(table));
    }

    // Places each group of joined tables below the previous one. Returns the lower edge of the last one.
    int Run() {
        std::vector<std::size_t> mostJoinedFirst(tables.size());
        std::iota(mostJoinedFirst.begin(), mostJoinedFirst.end(), 0);
        std::ranges::stable_sort(mostJoinedFirst, std::greater(),
                                 [&](std::size_t table) { return neighbours[table].size(); });
        int top = gridUnit;
        for (std::size_t table : mostJoinedFirst) {
            if (marks[table] == Mark::unvisited && !neighbours[table].empty())
                top = Place(ColumnsAround(table), top);
        }
        return top;
    }

private:
    enum class Mark { unvisited, left, right, placed };

    struct Neighbour {  // the table at the other end of a join
        std::size_t table;
        int drop;  // from the neighbour's upper edge to this table's, where the line between them is level
    };

    std::vector<Neighbour> NeighboursOf(std::size_t table) const {
        std::vector<Neighbour> found;
        auto rowOf = [&](const JoinShape::End& end) {
            return tables[end.table].RowCentreY(end.columns.front()) - tables[end.table].y;
        };
        auto add = [&](const std::vector<std::size_t>& joinsOfTable) {
            for (std::size_t join : joinsOfTable) {
                const auto& [one, other] = joins[join].ends;
                const JoinShape::End &here = one.table == table ? one : other,
                                     &there = &here == &one ? other : one;
                found.push_back({there.table, rowOf(there) - rowOf(here)});
            }
        };
        std::ranges::for_each(tables[table].joinsAtColumn, add);
        add(tables[table].joinsAtTitle);
        return found;
    }

    // ---- Columns

    std::vector<Column> ColumnsAround(std::size_t root) {
        ChooseSides(root);
        std::vector<Column> columns = Reach(root, Mark::left, Mark::placed);
        std::vector<Column> right = Reach(root, Mark::right, Mark::placed);
        std::ranges::reverse(columns);
        columns.insert(columns.end(), right.begin() + 1, right.end());
        return columns;
    }

    // Tables that are joined to each other even without the root go to the same side of it.
    void ChooseSides(std::size_t root) {
        marks[root] = Mark::placed;
        int balance = 0;
        for (const Neighbour& neighbour : neighbours[root]) {
            Mark& side = marks[neighbour.table];
            if (side == Mark::unvisited)
                Reach(neighbour.table, Mark::unvisited, balance > 0 ? Mark::left : Mark::right);
            balance += side == Mark::left ? -SlotHeight(neighbour.table) : SlotHeight(neighbour.table);
        }
    }

    // Breadth-first search from a table over neighbours with the mark "before". Marks all that it finds
    // "after", and returns it by distance.
    std::vector<Column> Reach(std::size_t start, Mark before, Mark after) {
        std::vector<Column> columns;
        marks[start] = after;
        for (Column next{start}; !next.empty();) {
            columns.push_back(std::move(next));
            next.clear();
            for (std::size_t table : columns.back()) {
                for (const Neighbour& neighbour : neighbours[table]) {
                    if (marks[neighbour.table] != before) continue;
                    marks[neighbour.table] = after;
                    next.push_back(neighbour.table);
                }
            }
        }
        return columns;
    }

    // ---- Places

    int SlotHeight(std::size_t table) const { return tables[table].Height() + 3 * gridUnit / 2; }

    int HeightOf(const Column& column) const {
        return std::accumulate(column.begin(), column.end(), 0,
                               [&](int height, std::size_t table) { return height + SlotHeight(table); });
    }

    int Place(std::vector<Column> columns, int top) {
        int x = gridUnit, height = 0;
        for (std::size_t i = 0; i < columns.size(); i++) {
            // Lines between long columns rise further, so these get a wider gap.
            constexpr std::size_t usualGap = 4;
            if (i > 0) x += int(std::max({usualGap, columns[i - 1].size(), columns[i].size()})) * gridUnit;
            int widest = 0;
            for (std::size_t table : columns[i]) {
                tables[table].x = x;
                tables[table].isPlaced = true;
                widest = std::max(widest, tables[table].width);
            }
            x += widest;
            height = std::max(height, HeightOf(columns[i]));
        }
        for (const Column& column : columns) Stack(column, top, height);
        constexpr int rounds = 4;  // further rounds hardly change anything
        for (int i = 0; i < rounds; i++) {
            for (Column& column : columns) {
                std::ranges::stable_sort(column, {}, [&](std::size_t table) { return WishedHeight(table); });
                Stack(column, top, height);
            }
        }
        return snapped(top + height + gridUnit - 1, gridUnit);
    }

    // Centres a column in the height that all columns share.
    void Stack(const Column& column, int top, int height) {
        int y = snapped(top + (height - HeightOf(column)) / 2, gridUnit);
        for (std::size_t table : column) {
            tables[table].y = y;
            y += SlotHeight(table);
        }
    }

    // The mean height at which a line to a table in another column is level.
    double WishedHeight(std::size_t table) const {
        double sum = 0;
        int count = 0;
        for (const Neighbour& neighbour : neighbours[table]) {
            if (tables[neighbour.table].x == tables[table].x) continue;
            sum += tables[neighbour.table].y + neighbour.drop;
            count++;
        }
        return count == 0 ? tables[table].y : sum / count;
    }

    std::vector<TableShape>& tables;
    const std::vector<JoinShape>& joins;
    int gridUnit;
    std::vector<Mark> marks;
    std::vector<std::vector<Neighbour>> neighbours;
};

}  // namespace

void arrangeTables(std::vector<TableShape>& tables, const std::vector<JoinShape>& joins, int gridUnit) {
    for (TableShape& table : tables) table.isPlaced = false;
    placeInRows(tables, Arrangement(tables, joins, gridUnit).Run(), gridUnit);
}

void placeInRows(std::vector<TableShape>& tables, int top, int gridUnit) {
    int rowWidth = 50 * gridUnit;  // at least, and as far as the placed tables reach
    for (const TableShape& table : tables) {
        if (table.isPlaced) rowWidth = std::max(rowWidth, table.x + table.width + 4 * gridUnit);
    }
    int x = gridUnit, y = top, rowHeight = 0;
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
