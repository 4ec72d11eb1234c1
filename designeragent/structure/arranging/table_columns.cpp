/*
 * Makes the first columns for a group and brings them into a shape that windows can show. The most
 * joined table gets a column of its own, and the others follow to its left and right by their
 * distance in joins. Folding then splits columns that are too high, and gathering merges
 * neighbouring ones while the whole is too wide. Both measure with the same slot heights that are
 * later used for the places.
 */
#include "designeragent/structure/arranging/table_columns.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "designeragent/structure/arranging/sheet_packing.h"

namespace {

// Marks carry the state between the steps: ChooseSides gives each reachable table a side, and
// ColumnsBeside turns that into `placed` as it takes the table. One filler is therefore good for
// one Run.
class ColumnFiller {
public:
    explicit ColumnFiller(const JoinedTables& joinedTables)
        : group(joinedTables), marks(group.tables.size(), Mark::unvisited) {}

    TableColumns Run() {
        // The first one wins if several have as many joins. The group must have a table.
        std::size_t root = std::size_t(
            std::ranges::max_element(
                group.tables, {}, [](const JoinedTables::Table& table) { return table.neighbours.size(); }) -
            group.tables.begin());
        ChooseSides(root);
        TableColumns left = ColumnsBeside(root, Mark::left), right = ColumnsBeside(root, Mark::right);
        // The left columns were collected outwards from the root, so they are reversed to read
        // from left to right.
        TableColumns columns(left.rbegin(), left.rend());
        columns.push_back({root});
        columns.insert(columns.end(), right.begin(), right.end());
        return columns;
    }

private:
    enum class Mark { unvisited, placed, right, left };

    // Whatever hangs together goes to the same side of the root.
    void ChooseSides(std::size_t root) {
        // The root is marked first, so that Flood can't pass through it and join the two sides.
        marks[root] = Mark::placed;
        int balance = 0;
        for (std::size_t neighbour : group.tables[root].neighbours) {
            if (marks[neighbour] == Mark::unvisited) Flood(neighbour, balance > 0 ? Mark::left : Mark::right);
            int height = group.SlotHeight(neighbour);
            // Above zero, the right side is higher. Slots of 10, 4 and 8 that don't hang together
            // go right, left, left, with a balance of 10, 6 and -2. Only the root's neighbours are
            // weighed, not what hangs on them.
            balance += marks[neighbour] == Mark::left ? -height : height;
        }
    }

    void Flood(std::size_t start, Mark side) {
        std::vector<std::size_t> waiting{start};
        marks[start] = side;
        while (!waiting.empty()) {
            std::size_t table = waiting.back();
            waiting.pop_back();
            for (std::size_t neighbour : group.tables[table].neighbours) {
                if (marks[neighbour] != Mark::unvisited) continue;
                // Marked when it begins to wait, so that no table waits twice.
                marks[neighbour] = side;
                waiting.push_back(neighbour);
            }
        }
    }

    // Goes outwards one join at a time: in a chain root-A-B, A is in the first column and B in the
    // second.
    TableColumns ColumnsBeside(std::size_t root, Mark side) {
        TableColumns columns;
        std::vector<std::size_t> inner{root};
        while (!inner.empty()) {
            std::vector<std::size_t> outer;
            for (std::size_t table : inner) {
                for (std::size_t neighbour : group.tables[table].neighbours) {
                    if (marks[neighbour] != side) continue;
                    // Marked at once, as several inner tables may share this neighbour.
                    marks[neighbour] = Mark::placed;
                    outer.push_back(neighbour);
                }
            }
            if (!outer.empty()) columns.push_back(outer);
            inner = std::move(outer);
        }
        return columns;
    }

    const JoinedTables& group;
    std::vector<Mark> marks;
};

}  // namespace

TableColumns columnsAroundMostJoined(const JoinedTables& group) {
    return ColumnFiller(group).Run();
}

// Width is widthToHeight times height, so the height is the root of area / widthToHeight. The area
// counts the usual gap beside each table.
int sheetHeight(const JoinedTables& group) {
    double area = 0;
    for (std::size_t i = 0; i < group.tables.size(); i++)
        area += double(group.SlotHeight(i)) * (group.tables[i].width + 4 * group.gridUnit);
    return int(std::sqrt(area / widthToHeight));
}

constexpr int screen = 80;  // grid units, so that small universes keep their columns

int mostColumnHeight(const JoinedTables& group) {
    // The minimum of 80 grid units applies until the sheet is 32 units high.
    return std::max(5 * sheetHeight(group) / 2, screen * group.gridUnit);
}

static int heightOf(const JoinedTables& group, const std::vector<std::size_t>& column) {
    return std::accumulate(column.begin(), column.end(), 0,
                           [&](int sum, std::size_t table) { return sum + group.SlotHeight(table); });
}

TableColumns foldedColumns(const JoinedTables& group, const TableColumns& columns) {
    int mostHeight = mostColumnHeight(group);
    TableColumns folded;
    for (const std::vector<std::size_t>& column : columns) {
        // A column of 250 where 100 is the most gives 3 pieces: tables 0, 3, 6 go to the first, 1,
        // 4, 7 to the second. A few very high tables can leave pieces empty, which ColumnPlaces
        // skips.
        std::size_t pieceCount = std::size_t(heightOf(group, column) / mostHeight + 1);
        // In turn, so that what is joined with neighbours stays at about the same height.
        TableColumns pieces(pieceCount);
        for (std::size_t i = 0; i < column.size(); i++) pieces[i % pieceCount].push_back(column[i]);
        folded.insert(folded.end(), pieces.begin(), pieces.end());
    }
    return folded;
}

static bool isStrip(const JoinedTables& group, const TableColumns& columns) {
    int width = 0, height = 0;
    for (const std::vector<std::size_t>& column : columns) {
        int widest = 0;
        for (std::size_t table : column) widest = std::max(widest, group.tables[table].width);
        width += widest + 4 * group.gridUnit;
        height = std::max(height, heightOf(group, column));
    }
    constexpr int window = 100;  // grid units
    constexpr double most = 1.5 * widthToHeight;
    // Both must hold: a small group may be flat, and a wide one is fine if it is high as well. At
    // a height of 100 units, a width of 210 is a strip and 190 is not.
    return width > window * group.gridUnit && width > most * height;
}

TableColumns gatheredColumns(const JoinedTables& group, TableColumns columns) {
    // Each turn removes a column, so this ends at the latest with one.
    while (columns.size() > 1 && isStrip(group, columns)) {
        auto heightWithNext = [&](std::size_t column) {
            return heightOf(group, columns[column]) + heightOf(group, columns[column + 1]);
        };
        // The pair that is lowest together adds least to the height: 5, 3, 2, 9 become 5, 5, 9.
        std::size_t lowest = 0;
        for (std::size_t i = 1; i + 1 < columns.size(); i++) {
            if (heightWithNext(i) < heightWithNext(lowest)) lowest = i;
        }
        auto next = columns.begin() + std::ptrdiff_t(lowest) + 1;
        // Changes the inner list alone, so `next` stays valid for the erase.
        columns[lowest].insert(columns[lowest].end(), next->begin(), next->end());
        columns.erase(next);
    }
    return columns;
}
