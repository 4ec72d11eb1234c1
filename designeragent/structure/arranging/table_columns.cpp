#include "designeragent/structure/arranging/table_columns.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "designeragent/structure/arranging/sheet_packing.h"

namespace {

class ColumnFiller {
public:
    explicit ColumnFiller(const JoinedTables& joinedTables)
        : group(joinedTables), marks(group.tables.size(), Mark::unvisited) {}

    TableColumns Run() {
        std::size_t root = std::size_t(
            std::ranges::max_element(
                group.tables, {}, [](const JoinedTables::Table& table) { return table.neighbours.size(); }) -
            group.tables.begin());
        ChooseSides(root);
        TableColumns left = ColumnsBeside(root, Mark::left), right = ColumnsBeside(root, Mark::right);
        TableColumns columns(left.rbegin(), left.rend());
        columns.push_back({root});
        columns.insert(columns.end(), right.begin(), right.end());
        return columns;
    }

private:
    enum class Mark { unvisited, placed, right, left };

    // Whatever hangs together goes to the same side of the root.
    void ChooseSides(std::size_t root) {
        marks[root] = Mark::placed;
        int balance = 0;
        for (std::size_t neighbour : group.tables[root].neighbours) {
            if (marks[neighbour] == Mark::unvisited) Flood(neighbour, balance > 0 ? Mark::left : Mark::right);
            int height = group.SlotHeight(neighbour);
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
                marks[neighbour] = side;
                waiting.push_back(neighbour);
            }
        }
    }

    TableColumns ColumnsBeside(std::size_t root, Mark side) {
        TableColumns columns;
        std::vector<std::size_t> inner{root};
        while (!inner.empty()) {
            std::vector<std::size_t> outer;
            for (std::size_t table : inner) {
                for (std::size_t neighbour : group.tables[table].neighbours) {
                    if (marks[neighbour] != side) continue;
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

int sheetHeight(const JoinedTables& group) {
    double area = 0;
    for (std::size_t i = 0; i < group.tables.size(); i++)
        area += double(group.SlotHeight(i)) * (group.tables[i].width + 4 * group.gridUnit);
    return int(std::sqrt(area / widthToHeight));
}

int mostColumnHeight(const JoinedTables& group) {
    constexpr int screen = 80;  // grid units, so that small universes keep their columns
    return std::max(5 * sheetHeight(group) / 2, screen * group.gridUnit);
}

TableColumns foldedColumns(const JoinedTables& group, const TableColumns& columns) {
    int mostHeight = mostColumnHeight(group);
    TableColumns folded;
    for (const std::vector<std::size_t>& column : columns) {
        int height = std::accumulate(column.begin(), column.end(), 0, [&](int sum, std::size_t table) {
            return sum + group.SlotHeight(table);
        });
        std::size_t pieceCount = std::size_t(height / mostHeight + 1);
        // In turn, so that what is joined with neighbours stays at about the same height.
        TableColumns pieces(pieceCount);
        for (std::size_t i = 0; i < column.size(); i++) pieces[i % pieceCount].push_back(column[i]);
        folded.insert(folded.end(), pieces.begin(), pieces.end());
    }
    return folded;
}
