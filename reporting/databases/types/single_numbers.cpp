/*
 * Collects the number objects used in conditions whose columns the server keeps as single
 * precision numbers, asking the server once for each object.
 */
#include "reporting/databases/types/single_numbers.h"

#include "reporting/databases/types/object_type.h"
#include "reporting/databases/types/side_question.h"

namespace reporting {

std::set<ElementId> comparedSingles(const std::vector<Query>& queries, const Universe& universe,
                                    Connection& connection) {
    std::set<ElementId> asked, singles;
    // Without column types there is nothing to ask.
    if (!connection.Product().hasColumnTypes) return singles;
    for (const Query& query : queries) {
        for (std::size_t place = 0; place < query.conditions.Count(); ++place) {
            const QueryCondition& condition = query.conditions.At(place);
            const Object* object =
                condition.isPredefined ? nullptr : universe.Objects().Find(condition.element);
            // The insertion comes last, so that only number objects are noted as asked, and fails
            // for an object that an earlier condition had.
            if (!object || (*object)->type != ColumnType::number || !asked.insert(object->Id()).second)
                continue;
            bool isSingle = askAside(
                connection, [&] { return columnInServer(universe, connection, **object).areSingles; });
            if (isSingle) singles.insert(object->Id());
        }
    }
    return singles;
}

}  // namespace reporting
