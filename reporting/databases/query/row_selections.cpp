#include "reporting/databases/query/row_selections.h"

#include <algorithm>

namespace mavik {

namespace {

bool Has(const std::vector<ElementId>& ids, ElementId id) {
    return std::ranges::find(ids, id) != ids.end();
}

std::vector<ElementId> InOrder(const std::vector<ElementId>& order, const std::vector<ElementId>& tables) {
    std::vector<ElementId> ordered;
    std::ranges::copy_if(order, std::back_inserter(ordered), [&](ElementId id) { return Has(tables, id); });
    return ordered;
}

}  // namespace

std::vector<RowSelection> RowSelector::Select(const std::vector<const ConditionNode*>& nodes,
                                              const RowConditions& always,
                                              const std::vector<ElementId>& order,
                                              const std::vector<ElementId>& counted) const {
    std::optional<Route> shared = routes.Only(always.tables);
    std::vector<RowConditions> ways = WaysToFulfil(nodes, always, shared ? shared->tables : always.tables);
    std::optional<Route> forAll = ways.size() > 1 ? RouteForAll(ways, always, order) : std::nullopt;
    if (forAll) ways = WaysToFulfil(nodes, always, forAll->tables);
    std::vector<RowSelection> selections;
    for (const RowConditions& way : ways) {
        Route route = forAll ? *forAll : routes.Between(InOrder(order, way.tables), counted);
        for (FromClause& from : fromClauses(universe, route)) {
            std::vector<std::string> where = way.texts;
            where.insert(where.end(), from.where.begin(), from.where.end());
            selections.push_back({route, std::move(from), std::move(where)});
        }
    }
    return selections;
}

std::vector<RowConditions> RowSelector::WaysToFulfil(const std::vector<const ConditionNode*>& nodes,
                                                     const RowConditions& always,
                                                     const std::vector<ElementId>& known) const {
    std::vector<RowConditions> ways{always};
    for (const ConditionNode* node : nodes)
        ways = combined(ways, waysToFulfil(universe, conditions, *node, known, surroundings));
    return ways;
}

// "A or B" needs a single selection when the tables that only one of them looks at have one row at most for
// each row of the others. These may be missing, as A and B don't hold then.
std::optional<Route> RowSelector::RouteForAll(const std::vector<RowConditions>& ways,
                                              const RowConditions& always,
                                              const std::vector<ElementId>& order) const {
    std::vector<ElementId> all, inEach = always.tables;
    for (const RowConditions& way : ways) {
        if (way.mayHoldForNone) return std::nullopt;
        all.insert(all.end(), way.tables.begin(), way.tables.end());
    }
    for (ElementId table : all) {
        auto hasTable = [&](const RowConditions& way) { return Has(way.tables, table); };
        if (!Has(inEach, table) && std::ranges::all_of(ways, hasTable)) inEach.push_back(table);
    }
    std::optional<Route> route = routes.Only(InOrder(order, all)), needed = routes.Only(inEach);
    if (!route || !needed || repeatsRows(universe, *route, needed->tables)) return std::nullopt;
    bool hasOuterJoins = std::ranges::any_of(route->links, isOuter);
    if (hasOuterJoins) return std::nullopt;
    std::ranges::copy_if(route->tables, std::back_inserter(route->optional),
                         [&](ElementId table) { return !Has(needed->tables, table); });
    return route;
}

}  // namespace mavik
