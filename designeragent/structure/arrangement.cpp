#include "designeragent/structure/arrangement.h"

#include <algorithm>
#include <utility>

namespace {

using Layer = std::vector<std::size_t>;

// Of the tables that have no place yet.
class Arrangement {
public:
    Arrangement(std::vector<TableShape>& shapes, const std::vector<JoinShape>& joinShapes, int unit)
        : tables(shapes), joins(joinShapes), gridUnit(unit) {
        for (const TableShape& table : tables)
            marks.push_back(table.isPlaced ? Mark::placed : Mark::unvisited);
    }

    // From a height on, and returns where the tallest column ends.
    int Run(int top) {
        std::size_t root = MostJoinedTable();
        if (root == tables.size()) return top;
        ChooseSides(root);
        FillLayers(root);
        return PlaceLayers(root, top);
    }

private:
    enum class Mark { unvisited, placed, right, left };

    std::size_t MostJoinedTable() const {
        std::size_t best = tables.size();
        int most = 0;
        for (std::size_t i = 0; i < tables.size(); i++) {
            if (marks[i] == Mark::placed) continue;
            int count = 0;
            ForNeighbours(i, [&](std::size_t neighbour) { count += marks[neighbour] != Mark::placed; });
            if (count > most) best = i;
            most = std::max(most, count);
        }
        return best;
    }

    int SlotHeight(std::size_t table) const { return tables[table].Height() + 3 * gridUnit / 2; }

    template <typename Visit>
    void ForNeighbours(std::size_t table, Visit visit) const {
        for (const std::vector<std::size_t>& atColumn : tables[table].joinsAtColumn) {
            for (std::size_t join : atColumn) {
                const auto& ends = joins[join].ends;
                visit(ends[0].table == table ? ends[1].table : ends[0].table);
            }
        }
    }

    // Whatever hangs together goes to the same side of the root.
    void ChooseSides(std::size_t root) {
        marks[root] = Mark::placed;
        int balance = 0;
        ForNeighbours(root, [&](std::size_t neighbour) {
            if (tables[neighbour].isPlaced) return;
            if (marks[neighbour] == Mark::unvisited) Flood(neighbour, balance > 0 ? Mark::left : Mark::right);
            balance += marks[neighbour] == Mark::left ? -SlotHeight(neighbour) : SlotHeight(neighbour);
        });
    }

    void Flood(std::size_t start, Mark side) {
        std::vector<std::size_t> waiting{start};
        marks[start] = side;
        while (!waiting.empty()) {
            std::size_t table = waiting.back();
            waiting.pop_back();
            ForNeighbours(table, [&](std::size_t neighbour) {
                if (marks[neighbour] != Mark::unvisited) return;
                marks[neighbour] = side;
                waiting.push_back(neighbour);
            });
        }
    }

    void FillLayers(std::size_t root) {
        Expand(root, Mark::right, 0, rightLayers);
        Expand(root, Mark::left, 0, leftLayers);
        for (auto [side, layers] :
             {std::pair(Mark::right, &rightLayers), std::pair(Mark::left, &leftLayers)}) {
            for (std::size_t i = 0; i < layers->size(); i++) {
                Layer layer = (*layers)[i];
                for (std::size_t table : layer) Expand(table, side, i + 1, *layers);
            }
        }
    }

    void Expand(std::size_t table, Mark side, std::size_t index, std::vector<Layer>& layers) {
        ForNeighbours(table, [&](std::size_t neighbour) {
            if (marks[neighbour] != side) return;
            marks[neighbour] = Mark::placed;
            if (layers.size() <= index) layers.resize(index + 1);
            layers[index].push_back(neighbour);
        });
    }

    int HeightOf(const Layer& layer) const {
        int height = 0;
        for (std::size_t table : layer) height += SlotHeight(table);
        return height;
    }

    int PlaceLayers(std::size_t root, int top) {
        std::vector<Layer> columns(leftLayers.rbegin(), leftLayers.rend());
        columns.push_back({root});
        columns.insert(columns.end(), rightLayers.begin(), rightLayers.end());
        int tallest = 0;
        for (const Layer& column : columns) tallest = std::max(tallest, HeightOf(column));

        int x = gridUnit;
        for (const Layer& column : columns) {
            int y = snapped(top + (tallest - HeightOf(column)) / 2, gridUnit);
            int widest = 0;
            for (std::size_t place : column) {
                TableShape& table = tables[place];
                table.x = x;
                table.y = y;
                table.isPlaced = true;
                y += SlotHeight(place);
                widest = std::max(widest, table.width);
            }
            x += widest + 4 * gridUnit;
        }
        return top + tallest;
    }

    std::vector<TableShape>& tables;
    const std::vector<JoinShape>& joins;
    int gridUnit;
    std::vector<Mark> marks;
    std::vector<Layer> rightLayers, leftLayers;
};

}  // namespace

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
    int bottom =
        Arrangement(tables, joins, gridUnit).Run(snapped(std::max(lowest, 1) + gridUnit - 1, gridUnit));
    placeInRows(tables, gridUnit, snapped(bottom + gridUnit - 1, gridUnit));
}
