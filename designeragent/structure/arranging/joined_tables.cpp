/*
 * Finds the tables that hang together by joins and makes a JoinedTables of its own for each such
 * group. All tables are first put into one JoinedTables under their numbers in the drawing. A
 * search along the neighbours collects the groups, and Part cuts them out with new numbers. Tables
 * that already have a place get no neighbours, so they end up alone and are dropped with the other
 * single ones.
 */
#include "designeragent/structure/arranging/joined_tables.h"

#include <algorithm>
#include <limits>

// Marks tables that are not kept; no index reaches it.
static constexpr std::size_t nowhere = std::numeric_limits<std::size_t>::max();

// Table numbers change to positions in `kept`, while `place` still tells the number in the
// drawing. With {2, 5} kept, table 2 becomes 0 and its neighbours {5, 3} become {1}.
JoinedTables JoinedTables::Part(const std::vector<std::size_t>& kept) const {
    JoinedTables part{gridUnit, {}, {}};
    std::vector<std::size_t> numbers(tables.size(), nowhere);
    for (std::size_t table : kept) {
        numbers[table] = part.tables.size();
        part.tables.push_back(tables[table]);
    }
    for (Table& table : part.tables) {
        // Must come before the renumbering, which would otherwise store `nowhere` as a neighbour.
        std::erase_if(table.neighbours, [&](std::size_t neighbour) { return numbers[neighbour] == nowhere; });
        for (std::size_t& neighbour : table.neighbours) neighbour = numbers[neighbour];
    }
    for (const Join& join : joins) {
        std::array ends{numbers[join.tables[0]], numbers[join.tables[1]]};
        // The rows count from the upper edge of each table, so they hold unchanged in the part.
        if (ends[0] != nowhere && ends[1] != nowhere) part.joins.push_back({ends, join.rows});
    }
    return part;
}

// Keeps placed tables and their joins too, so that numbers match the drawing; Part later leaves
// them out.
static JoinedTables tablesWithoutPlace(const std::vector<TableShape>& tables,
                                       const std::vector<JoinShape>& joins, int gridUnit) {
    JoinedTables all{gridUnit, {}, {}};
    for (std::size_t i = 0; i < tables.size(); i++) {
        all.tables.push_back({i, tables[i].width, tables[i].Height(), {}});
        if (tables[i].isPlaced) continue;
        auto addNeighbours = [&](const std::vector<std::size_t>& joinsOfTable) {
            for (std::size_t join : joinsOfTable) {
                const auto& ends = joins[join].ends;
                // The other end of the join. For a join of a table with itself it is the table
                // again.
                std::size_t neighbour = ends[0].table == i ? ends[1].table : ends[0].table;
                if (!tables[neighbour].isPlaced) all.tables.back().neighbours.push_back(neighbour);
            }
        };
        for (const std::vector<std::size_t>& atColumn : tables[i].joinsAtColumn) addNeighbours(atColumn);
        addNeighbours(tables[i].joinsAtTitle);
    }
    for (const JoinShape& join : joins) {
        auto rowOf = [&](const JoinShape::End& end) {
            const TableShape& table = tables[end.table];
            // An end needs at least one column: the first one decides the row. Subtracting y makes
            // the row independent of where the table now stands.
            return table.RowCentreY(end.columns.front()) - table.y;
        };
        all.joins.push_back(
            {{join.ends[0].table, join.ends[1].table}, {rowOf(join.ends[0]), rowOf(join.ends[1])}});
    }
    return all;
}

std::vector<JoinedTables> joinedGroups(const std::vector<TableShape>& tables,
                                       const std::vector<JoinShape>& joins, int gridUnit) {
    JoinedTables all = tablesWithoutPlace(tables, joins, gridUnit);
    std::vector<std::vector<std::size_t>> groups;
    std::vector<bool> isFound(tables.size());
    for (std::size_t first = 0; first < tables.size(); first++) {
        if (isFound[first]) continue;
        std::vector<std::size_t> group{first};
        isFound[first] = true;
        // The group grows while it is read, so this goes by index until no table adds another.
        for (std::size_t i = 0; i < group.size(); i++) {
            for (std::size_t neighbour : all.tables[group[i]].neighbours) {
                if (!isFound[neighbour]) group.push_back(neighbour);
                isFound[neighbour] = true;
            }
        }
        // Back to the order of the drawing, so that the numbers in the group don't depend on the
        // way of the search.
        std::ranges::sort(group);
        if (group.size() > 1) groups.push_back(std::move(group));
    }
    auto mostJoins = [&](const std::vector<std::size_t>& group) {
        // The number of the table with the most joins in the group, not their count.
        return std::ranges::max(group, {}, [&](std::size_t i) { return all.tables[i].neighbours.size(); });
    };
    // Falling by that table's joins. Groups that are equal stay in the order of their first tables
    // in the drawing.
    std::ranges::stable_sort(groups, std::greater(), [&](const std::vector<std::size_t>& group) {
        return all.tables[mostJoins(group)].neighbours.size();
    });
    std::vector<JoinedTables> parts;
    for (const std::vector<std::size_t>& group : groups) parts.push_back(all.Part(group));
    return parts;
}
