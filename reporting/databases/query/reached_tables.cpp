/*
 * Walks the tree of key joins breadth first from the table where FROM starts, and notes for each
 * table the join that led to it and whether it surely has a row. The constructor does the whole
 * walk, and the other methods only read its list.
 */
#include "reporting/databases/query/reached_tables.h"

#include <algorithm>

#include "reporting/universe/sql_tables.h"

namespace reporting {

namespace {

bool joins(const KeyJoin& keyJoin, ElementId table, const std::string& column) {
    return std::ranges::any_of(keyJoin.joins, [&](const Join* join) {
        return std::ranges::any_of((*join)->ends, [&](const JoinEnd& end) {
            return end.table == table && std::ranges::find(end.columns, column) != end.columns.end();
        });
    });
}

}  // namespace

ReachedTables::ReachedTables(const RowSelection& selection) {
    const Route& route = selection.route;
    reached.push_back({route.tables[selection.from.start], nullptr, true});
    // The list is also the queue: tables appended in the body are visited in later turns.
    for (std::size_t next = 0; next < reached.size(); ++next) {
        // A copy, as push_back may move the elements and leave a reference dangling.
        Reached from = reached[next];
        for (const KeyJoin& keyJoin : route.keyJoins) {
            bool isHere = keyJoin.tables[0] == from.table || keyJoin.tables[1] == from.table;
            // Not going back over the join that led here is enough to end the walk, as the joins
            // form a tree.
            if (!isHere || &keyJoin == from.keyJoin) continue;
            ElementId table = keyJoin.Beside(from.table);
            bool isOptional = isOuter(keyJoin) || has(route.optional, table);
            // Doubt is passed on: behind an outer join, even a table with an inner join may have
            // no row.
            reached.push_back({table, &keyJoin, from.isAlwaysThere && !isOptional});
        }
    }
}

const ReachedTables::Reached& ReachedTables::Find(ElementId table) const {
    // The table must be one of the route, or there is no element to return.
    return *std::ranges::find(reached, table, &Reached::table);
}

std::string ReachedTables::JoinedColumn(const Universe& universe, ElementId table) const {
    const KeyJoin* keyJoin = Find(table).keyJoin;
    if (!keyJoin) return "";
    // The comparison serves as the index: false picks ends[0], true ends[1].
    const auto& ends = (*keyJoin->joins.front())->ends;
    return nameInSql(universe, **universe.Tables().Find(table), ends[ends[1].table == table].columns.front());
}

// A comparison with NULL never holds, so joined rows have a value in the columns of their join.
bool ReachedTables::IsNeverNull(ElementId table, const std::string& column) const {
    // Two kinds of joins prove a value: the one that led to the table itself, and any whose far
    // table is always there. An outer join to a further table proves nothing, as the row stays
    // without a match.
    return std::ranges::any_of(reached, [&](const Reached& step) {
        return step.keyJoin && (step.table == table || step.isAlwaysThere) &&
               joins(*step.keyJoin, table, column);
    });
}

}  // namespace reporting
