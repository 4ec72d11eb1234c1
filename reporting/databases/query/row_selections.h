#pragma once

#include <string>
#include <vector>

#include "reporting/databases/query/routes.h"
#include "reporting/databases/query/row_conditions.h"

namespace reporting {

// One way to the rows of a query: joined tables and what restricts them.
struct RowSelection {
    Route route;
    FromClause from;
    std::vector<std::string> where;
};

// Finds the rows that fulfil the conditions of a query.
class RowSelector {
public:
    RowSelector(const Universe& usedUniverse, const Routes& usedRoutes, const QueryConditions& allConditions,
                const QuerySurroundings& used)
        : universe(usedUniverse), routes(usedRoutes), conditions(allConditions), surroundings(used) {}

    // All nodes must hold, and `always`. FROM names the tables in the given order. There are several
    // selections where alternatives look at different tables, or where rows of several tables stay without a
    // match; their rows belong together. The rows of `counted` are those that measures add up.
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
    const Routes& routes;
    const QueryConditions& conditions;
    const QuerySurroundings& surroundings;
};

}  // namespace reporting
