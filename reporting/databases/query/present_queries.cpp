/*
 * Brings the ids in queries up to date, for results, sorts and conditions alike. It works on its
 * own copy of the queries, and a universe without former ids gets them back unchanged.
 */
#include "reporting/databases/query/present_queries.h"

#include "reporting/universe/former_ids.h"

namespace reporting {

std::vector<Query> presentQueries(const Universe& universe, std::vector<Query> queries) {
    if (universe.Definition().formerIds.empty()) return queries;
    for (Query& query : queries) {
        for (ElementId& id : query.results) id = presentId(universe, {ElementKind::object, id});
        for (Sort& sort : query.sorts) sort.object = presentId(universe, {ElementKind::object, sort.object});
        for (std::size_t place = 0; place < query.conditions.Count(); ++place) {
            // At() gives no write access, so a copy is changed and put back. The tree refers to
            // places, which stay the same.
            QueryCondition condition = query.conditions.At(place);
            ElementKind kind = condition.isPredefined ? ElementKind::condition : ElementKind::object;
            condition.element = presentId(universe, {kind, condition.element});
            query.conditions.Replace(place, std::move(condition));
        }
    }
    return queries;
}

}  // namespace reporting
