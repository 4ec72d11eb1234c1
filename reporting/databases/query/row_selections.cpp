/*
 * Turns condition nodes into FROM and WHERE clauses, preferably in a single selection. Select
 * first lists the ways to fulfil each node, then asks RouteForAll whether one route can serve all
 * alternatives. If so, the ways are computed again with the tables of that route as known, which
 * lets alternatives merge by OR; if not, each combination of ways gets a route of its own. The
 * caller has to unite the selections, and the same row may turn up in several of them.
 */
#include "reporting/databases/query/row_selections.h"

#include <algorithm>
#include <iterator>

namespace reporting {

namespace {

// Compares `joins` alone. A route without key joins is part of any route.
bool isPartOf(const Route& route, const Route& whole) {
    return std::ranges::all_of(route.keyJoins, [&](const KeyJoin& keyJoin) {
        return std::ranges::find(whole.keyJoins, keyJoin.joins, &KeyJoin::joins) != whole.keyJoins.end();
    });
}

// Tables that `order` doesn't contain are dropped.
std::vector<ElementId> inOrder(const std::vector<ElementId>& order, const std::vector<ElementId>& tables) {
    std::vector<ElementId> ordered;
    std::ranges::copy_if(order, std::back_inserter(ordered), [&](ElementId id) { return has(tables, id); });
    return ordered;
}

}  // namespace

std::vector<RowSelection> RowSelector::Select(const std::vector<const ConditionNode*>& nodes,
                                              const RowConditions& always,
                                              const std::vector<ElementId>& order,
                                              const std::vector<ElementId>& counted) const {
    // These tables are joined whatever the alternatives say, so ways that differ in nothing else
    // can merge. Without a clear route, just the tables of `always` count as known.
    std::optional<Route> shared = routes.FindUnambiguous({always.tables, counted});
    std::vector<Ways> nodeWays = WaysToFulfil(nodes, shared ? shared->tables : always.tables);
    std::optional<Route> forAll = RouteForAll(nodeWays, always, order, counted);
    if (forAll) nodeWays = WaysToFulfil(nodes, forAll->tables);
    // Starting from `always` puts its texts and tables into each combination, even when there are
    // no nodes.
    Ways ways{always};
    for (const Ways& more : nodeWays) ways = combined(ways, more);
    std::vector<RowSelection> selections;
    for (const RowConditions& way : ways) {
        Route route = forAll ? *forAll : routes.Find({inOrder(order, way.tables), counted, always.tables});
        // One route may give several FROM clauses, each with WHERE texts of its own, so the texts
        // of the way are copied for each.
        for (FromClause& from : fromClauses(universe, route)) {
            std::vector<std::string> where = way.texts;
            where.insert(where.end(), from.where.begin(), from.where.end());
            selections.push_back({route, std::move(from), std::move(where)});
        }
    }
    return selections;
}

std::vector<RowSelector::Ways> RowSelector::WaysToFulfil(const std::vector<const ConditionNode*>& nodes,
                                                         const std::vector<ElementId>& known) const {
    std::vector<Ways> ways;
    for (const ConditionNode* node : nodes)
        ways.push_back(waysToFulfil(universe, conditions, *node, known, surroundings));
    return ways;
}

// The route of a single selection for "A or B". It exists when the tables that only A or only B names have
// one row at most for each row of the others. They are outer-joined, as A and B don't hold for a missing row.
// The joins must be the same as for A or B alone.
std::optional<Route> RowSelector::RouteForAll(const std::vector<Ways>& nodeWays, const RowConditions& always,
                                              const std::vector<ElementId>& order,
                                              const std::vector<ElementId>& counted) const {
    // Without alternatives there is nothing to merge, and Select finds the route as usual.
    if (std::ranges::all_of(nodeWays, [](const Ways& ways) { return ways.size() == 1; })) return std::nullopt;
    std::vector<ElementId> all = always.tables, inEach = always.tables;
    for (const Ways& ways : nodeWays) {
        // An outer join would let such a condition hold for a row that has no match, which the
        // alternative alone might not select.
        if (ways.size() > 1 && std::ranges::any_of(ways, &RowConditions::mayHoldForNone)) return std::nullopt;
        for (const RowConditions& way : ways) addMissing(all, way.tables);
        // Nodes are joined by AND, so a table that all ways of one node name is needed for each
        // row. Ways on {1, 2} and {1, 3} add 1, 2 and 3 to `all`, but just 1 to `inEach`.
        for (ElementId table : ways.front().tables) {
            auto hasTable = [&](const RowConditions& way) { return has(way.tables, table); };
            if (!has(inEach, table) && std::ranges::all_of(ways, hasTable)) inEach.push_back(table);
        }
    }
    std::optional<Route> route = routes.FindUnambiguous({inOrder(order, all), counted, always.tables}),
                         needed = routes.FindUnambiguous({inEach, counted, always.tables});
    // Repeated rows of the needed tables would be listed or added up more than once.
    if (!route || !needed || repeatsRows(*route, needed->tables)) return std::nullopt;
    if (std::ranges::any_of(route->keyJoins, isOuter)) return std::nullopt;
    // Tries each way together with the needed tables. If that leads over a join which the common
    // route lacks, the same condition would mean other rows there.
    auto meansTheSame = [&](const RowConditions& way) {
        std::vector<ElementId> tables = inEach;
        addMissing(tables, way.tables);
        std::optional<Route> alone = routes.FindUnambiguous({tables, counted, always.tables});
        return alone && isPartOf(*alone, *route);
    };
    for (const Ways& ways : nodeWays) {
        if (!std::ranges::all_of(ways, meansTheSame)) return std::nullopt;
    }
    // What the needed tables don't reach becomes optional, including tables that merely lead to
    // those of an alternative.
    std::ranges::copy_if(route->tables, std::back_inserter(route->optional),
                         [&](ElementId table) { return !has(needed->tables, table); });
    return route;
}

}  // namespace reporting
