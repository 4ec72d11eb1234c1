#pragma once

#include <string>
#include <vector>

#include "reporting/databases/query/route_finder.h"
#include "reporting/databases/query/row_conditions.h"

namespace reporting {

// The FROM and WHERE clauses for some of the rows of a query.
struct RowSelection {
    Route route;
    FromClause from;
    std::vector<std::string> where;
};

// Finds the rows that fulfil the conditions of a query.
class RowSelector {
public:
    RowSelector(const Universe& usedUniverse, const RouteFinder& usedRoutes,
                const QueryConditions& allConditions, const QuerySurroundings& used)
        : universe(usedUniverse), routes(usedRoutes), conditions(allConditions), surroundings(used) {}

    // Selects the rows for which all nodes and `always` hold. FROM names the tables in the given order. The
    // rows are the union of several selections where alternatives name different tables, or where several
    // tables keep rows without a match. Measures add up the rows of `counted`.
    std::vector<RowSelection> Select(const std::vector<const ConditionNode*>& nodes,
                                     const RowConditions& always, const std::vector<ElementId>& order,
                                     const std::vector<ElementId>& counted) const;

private:
    using Ways = std::vector<RowConditions>;

    std::vector<Ways> WaysToFulfil(const std::vector<const ConditionNode*>& nodes,
                                   const std::vector<ElementId>& known) const;
    std::optional<Route> RouteForAll(const std::vector<Ways>& nodeWays, const RowConditions& always,
                                     const std::vector<ElementId>& order,
                                     const std::vector<ElementId>& counted) const;

    const Universe& universe;
    const RouteFinder& routes;
    const QueryConditions& conditions;
    const QuerySurroundings& surroundings;
};

}  // namespace reporting
