#include "reporting/databases/query/route_finder.h"

#include <algorithm>

#include "platform/unicode_case.h"
#include "reporting/databases/query/query_conditions.h"
#include "reporting/databases/query/refused_routes.h"

namespace reporting {

namespace {

std::vector<ElementId> chosenContexts(const Universe& universe, const RouteFinder::Variables& variables) {
    if (universe.Contexts().Count() == 0 || !variables) return {};
    std::vector<ElementId> chosen;
    for (const std::string& name : splitValues(variables(contextVariable).value_or(""))) {
        if (const Context* context = universe.Contexts().FindIgnoringCase(name))
            chosen.push_back(context->Id());
    }
    return chosen;
}

}  // namespace

RouteFinder::RouteFinder(const Universe& usedUniverse, const Variables& variables,
                         const std::map<ElementId, std::string>& namedObjects)
    : universe(usedUniverse), objects(namedObjects), joins(universe, chosenContexts(universe, variables)) {}

Route RouteFinder::Find(const AskedTables& asked) const {
    if (asked.all.empty()) return {};
    std::vector<JoinTree> trees = joins.Find(asked);
    // Without a measure, a query may repeat rows: it lists all values that belong together.
    if (trees.empty() || (trees.front().distance.spreads > 0 && !asked.counted.empty()))
        requireNoAliasInPlace(universe, asked);
    if (trees.empty()) refuseUnconnected(universe, joins, asked, objects);
    if (trees.size() > 1) refuseAmbiguous(universe, asked, trees);
    return {asked.all, std::move(trees.front().keyJoins)};
}

std::optional<Route> RouteFinder::FindUnambiguous(const AskedTables& asked) const {
    if (asked.all.empty()) return Route();
    std::vector<JoinTree> trees = joins.Find(asked);
    if (trees.size() != 1 || trees.front().distance.spreads > 0) return std::nullopt;
    return Route(asked.all, std::move(trees.front().keyJoins));
}

}  // namespace reporting
