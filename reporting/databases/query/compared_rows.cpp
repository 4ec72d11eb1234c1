/*
 * Turns a query into the SQL for its rows, with "Both" and "Except" written as two SELECTs that
 * INTERSECT or EXCEPT combines. rowsOf first looks for measures among the results, then refuses
 * alternatives that don't fit this scheme, and then searches for the compared condition. Without
 * one, a single SELECT serves the query. With one, the query is built twice, each time with one of
 * the two lists in place of the condition. When totals are shown, a last SELECT computes them for
 * the values that the comparison leaves.
 */
#include "reporting/databases/query/compared_rows.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <utility>

#include "reporting/databases/query/queried_object.h"
#include "reporting/databases/query/query_error.h"

namespace reporting {

namespace {

// Descends to the conditions at the leaves and ends at the first that passes the test. A group
// without children gives false.
template <class Test>
bool anyIn(const QueryConditions& conditions, const ConditionNode& node, Test test) {
    if (node.kind == ConditionNode::Kind::condition) return test(conditions.At(node.condition));
    return std::ranges::any_of(node.children,
                               [&](const ConditionNode& child) { return anyIn(conditions, child, test); });
}

bool isExcept(const QueryCondition& condition) {
    return condition.comparison == ConditionOperator::except;
}

// Refuses alternatives that a single SELECT can't express: "A or Except", and "A or a measure" in a query
// that shows no measure.
void requireOneSelect(const Universe& universe, const Query& query, const ConditionNode& node,
                      bool showsMeasures) {
    for (const ConditionNode& child : node.children) requireOneSelect(universe, query, child, showsMeasures);
    // With a single child there is no choice, so nothing can conflict. The children are checked
    // before this line returns, so alternatives deeper in the tree are found too.
    if (node.kind != ConditionNode::Kind::any || node.children.size() < 2) return;
    const auto isTotal = [&](const QueryCondition& condition) { return comparesTotals(universe, condition); };
    if (anyIn(query.conditions, node, isExcept))
        throw QueryError("\"Except\" can't be an alternative to other conditions. Make two queries of it.");
    // Measures may be alternatives to each other: "Revenue > 5 or Cost > 3" passes, since neither
    // meets the negated test. "Revenue > 5 or Country = Italy" meets both tests and is refused.
    if (!showsMeasures && anyIn(query.conditions, node, isTotal) &&
        anyIn(query.conditions, node, std::not_fn(isTotal)))
        throw QueryError(
            "A condition on a measure can't be an alternative to other conditions. Make two queries of it.");
}

// The index of the condition with "Both" or "Except".
std::optional<std::size_t> findCompared(const QueryConditions& conditions) {
    std::optional<std::size_t> found;
    for (std::size_t index = 0; index < conditions.Count(); ++index) {
        if (conditions.At(index).comparison != ConditionOperator::both && !isExcept(conditions.At(index)))
            continue;
        if (found)
            throw QueryError(
                "A query can have one condition with \"Both\" or \"Except\". Make two queries of it.");
        found = index;
    }
    return found;
}

// Changes only a copy. The new condition keeps the index of the old one, because the nodes of the
// tree refer to conditions by index.
Query withList(const Query& query, std::size_t index, std::vector<Operand> operands) {
    Query changed = query;
    QueryCondition condition = query.conditions.At(index);
    condition.comparison = ConditionOperator::inList;
    condition.operands = std::move(operands);
    changed.conditions.Replace(index, std::move(condition));
    return changed;
}

}  // namespace

RowSet rowsOf(const Universe& universe, const Query& query, const QuerySurroundings& surroundings,
              SelectedColumns columns) {
    bool hasTotals = false, showsMeasures = false;
    for (ElementId id : query.results) {
        const QueriedObject object = queriedObject(universe, id);
        hasTotals = hasTotals || object.isTotal;
        // A measure with a value in each row counts as shown, but doesn't set hasTotals, so the
        // comparison below includes its column.
        showsMeasures = showsMeasures || object.isTotal || object.isEachRow;
    }
    if (query.conditions.Count() > 0)
        requireOneSelect(universe, query, query.conditions.Root(), showsMeasures);
    const std::optional<std::size_t> index = findCompared(query.conditions);
    if (!index) return selectStatement(universe, query, surroundings, columns);

    const QueryCondition& condition = query.conditions.At(*index);
    const std::vector<Operand>& lists = condition.operands;
    if (lists.size() < 2 || lists[1].values.empty())
        throw QueryError("The condition on \"" + queriedObject(universe, condition.element).name +
                         "\" compares the rows for two lists, and the second list is missing.");
    // Totals differ between the two lists, so only the other values are compared.
    const SelectedColumns compared = hasTotals ? SelectedColumns::values : columns;
    auto rowsFor = [&](const Operand& list) {
        return selectStatement(universe, withList(query, *index, {list}), surroundings, compared);
    };
    // For the lists "Paris" and "Rome" in a query that shows customers, "Both" gives the customers
    // found for Paris INTERSECT those found for Rome. For "Except" the order matters: the first
    // list's rows must stand on the left.
    const RowSet rows =
        combineRows(rowsFor(lists[0]), isExcept(condition) ? "EXCEPT" : "INTERSECT", rowsFor(lists[1]));
    // Without totals, both SELECTs had the requested columns, so their combination is already the
    // result.
    if (!hasTotals) return rows;
    // "Both" counts the rows of both lists, "Except" those of the first one.
    const Query counted = withList(query, *index, isExcept(condition) ? std::vector{lists[0]} : lists);
    return selectAmong(universe, counted, surroundings, columns, rows);
}

}  // namespace reporting
