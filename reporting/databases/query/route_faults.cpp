#include "reporting/databases/query/route_faults.h"

#include <algorithm>

#include "reporting/databases/query/quoted_names.h"
#include "reporting/universe/element_ids.h"
#include "reporting/universe/sql_tables.h"
#include "reporting/universe/table_roles.h"

namespace reporting {

namespace {

// The keys of these rows may lead to an alias in place of one of the tables. Those that a table leads to
// itself, as employees do to the managers of their departments, stand beside it, not in its place.
std::optional<RouteFault> findAliasInPlace(const Universe& universe, const std::vector<TableLink>& links,
                                           ElementId rows, const std::vector<ElementId>& tables) {
    const std::vector<ElementId> above = tablesAbove(links, {rows});
    for (ElementId table : tables) {
        auto alias = std::ranges::find_if(above, [&](ElementId other) {
            return other != rows && other != table && sourceOfAlias(universe, other) == table;
        });
        if (alias == above.end() || has(above, table) || has(tablesAbove(links, {table}), *alias)) continue;
        return RouteFault{"The rows of " + quotedName(universe, rows) + " don't lead to " +
                              quotedName(universe, table) + ", but to " + quotedName(universe, *alias) +
                              ", which is the same table in another role.",
                          rows, table, *alias};
    }
    return std::nullopt;
}

// Keys lead from no table to all of these. Before joins are followed from one row to several, which the trees
// do, or none is found, a missing join is told, joins that stand in no context together, or an alias that
// keys lead to in place of its table.
std::optional<RouteFault> findOversight(const Universe& universe, const QuestionJoins& joins,
                                        const AskedTables& asked, const std::vector<JoinTree>& trees,
                                        bool hasTotals) {
    for (ElementId table : asked.all) {
        if (trees.empty() && joins.FindInAll({{asked.all.front(), table}}).empty())
            return RouteFault{"No join leads from the table " + quotedName(universe, asked.all.front()) +
                              " to " + quotedName(universe, table) + '.'};
    }
    if (universe.Contexts().Count() > 0) {
        const JoinTree all = joins.FindInAll(asked).front();
        std::vector<ElementId> others = asked.all;
        std::erase(others, all.start);
        if (all.distance.spreads == 0)
            return RouteFault{"No context has all joins that lead from " + quotedName(universe, all.start) +
                              " to " + quotedNames(universe, others) +
                              ". In the universe, put them into one."};
    }
    if (!hasTotals && !trees.empty()) return std::nullopt;
    std::vector<ElementId> onTheWay = asked.all;
    if (!trees.empty()) {
        for (const TableLink& link : trees.front().links)
            onTheWay.insert(onTheWay.end(), link.tables.begin(), link.tables.end());
    }
    const std::vector<TableLink> links = linksOf(universe);
    for (ElementId rows : asked.all) {
        if (std::optional<RouteFault> fault = findAliasInPlace(universe, links, rows, onTheWay)) return fault;
    }
    return std::nullopt;
}

// Visits and vets may be joined by the skills of vets alone, as all three have the key of a vet. Then the
// visits to vets without skills would be missing.
std::optional<RouteFault> findDetour(const Universe& universe, const AskedTables& asked,
                                     const JoinTree& tree) {
    auto textOf = [&](const JoinEnd& end) {
        return nameInSql(universe, **universe.Tables().Find(end.table), end.columns.front());
    };
    const std::vector<ElementId> above = tablesAbove(tree.links, {tree.start});
    for (const TableLink& link : tree.links) {
        for (const TableLink& next : tree.links) {
            auto isBetween = [&](ElementId table) {
                // The rows in question lead there by their own keys, which join all of them.
                const bool hasRow = table != tree.start && (tree.distance.spreads == 0 || has(above, table));
                return link.joins != next.joins && next.Touches(table) && !has(asked.all, table) && !hasRow &&
                       link.isKnown && !link.LeadsToOne(table);
            };
            auto between = std::ranges::find_if(link.tables, isBetween);
            if (between == link.tables.end() || link.joins.size() > 1 || next.joins.size() > 1) continue;
            const JoinEnd &from = endBeside(link, *between), &to = endBeside(next, *between);
            // An alias for the key of these rows means what they lead to, and nothing else.
            if (sourceOfAlias(universe, from.table) == sourceOfAlias(universe, to.table)) continue;
            const JoinEnd &key = endBeside(link, from.table), &nextKey = endBeside(next, to.table);
            if (key != nextKey || key.columns.size() != 1 || from.columns.size() != 1 ||
                to.columns.size() != 1)
                continue;
            return RouteFault{"Only rows of " + quotedName(universe, *between) + " join " +
                              quotedName(universe, from.table) + " and " + quotedName(universe, to.table) +
                              ", and what has none would be missing. In the universe, add the join " +
                              textOf(from) + '=' + textOf(to) + '.'};
        }
    }
    return std::nullopt;
}

}  // namespace

std::optional<RouteFault> findRouteFault(const Universe& universe, const QuestionJoins& joins,
                                         const AskedTables& asked, const std::vector<JoinTree>& trees,
                                         bool hasTotals) {
    const bool isChosen = !trees.empty() && joins.IsChosen(trees.front());
    if (!isChosen && (trees.empty() || trees.front().distance.spreads > 0)) {
        if (std::optional<RouteFault> fault = findOversight(universe, joins, asked, trees, hasTotals))
            return fault;
    }
    return trees.size() == 1 && !isChosen ? findDetour(universe, asked, trees.front()) : std::nullopt;
}

}  // namespace reporting
