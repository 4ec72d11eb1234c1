/*
 * Writes the queries of a document as one SQL statement and describes the columns of its rows. The
 * uses, order and column types of objects are checked before any SELECT is written, and refusals
 * are QueryErrors that tell the user what to change. Each query then becomes a set of rows: one
 * SELECT, or a combination of several for "Both" and "Except". These sets are joined from first to
 * last by the operators of the queries. The first query leads: the others have to fit its columns,
 * and the sorts and column descriptions are taken from it.
 */
#include "reporting/databases/query/query_sql.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <set>
#include <utility>

#include "platform/unicode_case.h"
#include "reporting/databases/query/queried_object.h"
#include "reporting/databases/query/query_error.h"
#include "reporting/databases/types/object_type.h"

namespace reporting {

namespace {

// The default covers `none` as well as `unite`.
const char* sqlOperator(RowsOperator rowsOperator) {
    switch (rowsOperator) {
        case RowsOperator::intersect: return "INTERSECT";
        case RowsOperator::subtract: return "EXCEPT";
        default: return "UNION";
    }
}

const char* nameOf(ValueType type) {
    switch (type) {
        case ValueType::number: return "a number";
        case ValueType::date: return "a date";
        default: return "a text";
    }
}

std::string patternOf(const QueriedObject& object) {
    return object.dates ? object.dates->Text() : "";
}

std::string kindOf(const QueriedObject& object) {
    return nameOf(object.type) + (object.dates ? " kept as " + object.dates->Text() : std::string());
}

// Set operators combine rows column by column, so the columns must have the same types.
void requireFitting(const Universe& universe, const Query& first, const Query& query) {
    std::string names = '"' + query.name + "\" and \"" + first.name + '"';
    // Has to come first, as the loop below uses the same index in both lists.
    if (query.results.size() != first.results.size()) {
        throw QueryError("The rows of the queries " + names +
                         " can't be joined, as one has more results than the other.");
    }
    for (std::size_t index = 0; index < query.results.size(); ++index) {
        QueriedObject result = queriedObject(universe, query.results[index]);
        QueriedObject above = queriedObject(universe, first.results[index]);
        // Equal value types aren't enough: dates kept as texts fit only dates with the same
        // pattern, since the database would compare their texts.
        if (result.type == above.type && patternOf(result) == patternOf(above)) continue;
        throw QueryError("The columns of the queries " + names + " don't fit together: \"" + result.name +
                         "\" is " + kindOf(result) + ", but \"" + above.name + "\" in the same place is " +
                         kindOf(above) + ". Put the results of both into the same order.");
    }
}

// Sorts by the numbers of result columns, which also works with set operators. Sorts by other objects are
// left out.
std::string orderBy(const Query& query, const DatabaseProduct& product) {
    // In descending order, missing values come last.
    const char* const descending = product.areNullsLargest ? " DESC NULLS LAST" : " DESC";
    std::string text;
    for (const Sort& sort : query.sorts) {
        // With the results 7 and 9, sorts by 9 descending and then by 7 give ORDER BY 2 DESC, 1,
        // with NULLS LAST after DESC where the product needs it. Column numbers start at 1, hence
        // the addition.
        auto result = std::ranges::find(query.results, sort.object);
        if (result == query.results.end()) continue;
        text += (text.empty() ? "\nORDER BY " : ", ") + std::to_string(result - query.results.begin() + 1) +
                (sort.isAscending ? "" : descending);
    }
    return text;
}

// Refuses objects in places where the universe doesn't allow them.
void requireUses(const Universe& universe, const Query& query) {
    // `use` is the place in the object's list of uses: 0 for results, 1 for conditions, 2 for
    // sorts. An id that isn't found passes here; for results and compared objects, queriedObject()
    // reports it later with a better text.
    auto require = [&](ElementId id, std::size_t use, const char* role) {
        const Object* object = universe.Objects().Find(id);
        if (!object || (*object)->uses[use]) return;
        throw QueryError('"' + (*object)->name + "\" can't be " + role +
                         ": the universe keeps it out of them, on the page Advanced of the object.");
    };
    for (ElementId id : query.results) require(id, 0, "among the results");
    for (std::size_t index = 0; index < query.conditions.Count(); ++index) {
        const QueryCondition& condition = query.conditions.At(index);
        if (!condition.isPredefined) require(condition.element, 1, "in conditions");
    }
    for (const Sort& sort : query.sorts) require(sort.object, 2, "in sorts");
}

// Refuses to sort numbers that the database keeps as texts, and dates in a text format with another order.
// Totals such as max need an order too.
void requireOrder(const Universe& universe, const Query& query) {
    // Compared objects are included because a total in a condition, such as a max, needs the right
    // order even when it isn't shown.
    std::vector<ElementId> used = query.results;
    for (std::size_t i = 0; i < query.conditions.Count(); ++i) {
        if (!query.conditions.At(i).isPredefined) used.push_back(query.conditions.At(i).element);
    }
    for (ElementId id : used) {
        QueriedObject object = queriedObject(universe, id);
        bool isSorted = std::ranges::find(query.sorts, id, &Sort::object) != query.sorts.end();
        if (!isSorted && !object.isTotal) continue;
        const std::string refusal =
            '"' + object.name + (object.isTotal ? "\" can't be computed" : "\" can't be sorted");
        // As texts, 31.01.2024 comes after 01.02.2024, so both a sort and a max would pick the
        // wrong date.
        if (object.dates && !object.dates->IsSortable())
            throw QueryError(refusal + ", as the database keeps its dates as " + object.dates->Text() +
                             ", which has another order.");
        // The type is derived from the SELECT text, since the type that the universe states for
        // the object may differ from that of the column. As texts, 10 comes before 9.
        const ColumnType column = typeWithoutDatabase(universe, object.sql.select);
        if (object.type == ValueType::number && valueTypeOf(column) == ValueType::text &&
            column != ColumnType::other)
            throw QueryError(refusal +
                             " by its numbers, as the database keeps them as texts. In the universe, write "
                             "CAST(... AS DECIMAL(12,2)) around the column in its SELECT text.");
    }
}

// Tests the conditions below a node, at any depth, and stops at the first that passes.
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
    // Goes through the whole tree, since a forbidden alternative may stand deep inside an AND.
    for (const ConditionNode& child : node.children) requireOneSelect(universe, query, child, showsMeasures);
    // An OR with a single child offers no alternative, so it is allowed.
    if (node.kind != ConditionNode::Kind::any || node.children.size() < 2) return;
    const auto isTotal = [&](const QueryCondition& condition) { return comparesTotals(universe, condition); };
    if (anyIn(query.conditions, node, isExcept))
        throw QueryError("\"Except\" can't be an alternative to other conditions. Make two queries of it.");
    // Only a mixture is refused: with no measure shown, "A or a measure" fails, while an OR of
    // measures alone passes. If measures are shown, the mixture is let through here.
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

// Works on a copy, and replaces the condition in its place, so the tree with its ANDs and ORs
// still holds.
Query withList(const Query& query, std::size_t index, std::vector<Operand> operands) {
    Query changed = query;
    QueryCondition condition = query.conditions.At(index);
    condition.comparison = ConditionOperator::inList;
    condition.operands = std::move(operands);
    changed.conditions.Replace(index, std::move(condition));
    return changed;
}

// The rows of a query without its sorts. A condition with "Both" or "Except" compares the rows for its first
// list with those for its second one.
RowSet rowsOf(const Universe& universe, const Query& query, const QuerySurroundings& surroundings,
              SelectedColumns columns) {
    // The two differ for measures without a total: these count as shown measures, but don't make
    // the query one with totals.
    bool hasTotals = false, showsMeasures = false;
    for (ElementId id : query.results) {
        const QueriedObject object = queriedObject(universe, id);
        hasTotals = hasTotals || object.isTotal;
        showsMeasures = showsMeasures || object.isTotal || object.isEachRow;
    }
    // The root means something only when there are conditions; the default root would point to a
    // condition that doesn't exist.
    if (query.conditions.Count() > 0)
        requireOneSelect(universe, query, query.conditions.Root(), showsMeasures);
    const std::optional<std::size_t> index = findCompared(query.conditions);
    // The usual case: without "Both" or "Except", one SELECT is enough.
    if (!index) return selectStatement(universe, query, surroundings, columns);

    const QueryCondition& condition = query.conditions.At(*index);
    const std::vector<Operand>& lists = condition.operands;
    // Both lists are needed from here on, and lists[0] and lists[1] are read without further
    // checks.
    if (lists.size() < 2 || lists[1].values.empty())
        throw QueryError("The condition on \"" + queriedObject(universe, condition.element).name +
                         "\" compares the rows for two lists, and the second list is missing.");
    // Totals differ between the two lists, so only the other values are compared.
    const SelectedColumns compared = hasTotals ? SelectedColumns::values : columns;
    // Each side is the same query with the special comparison turned into a plain list, so all
    // other conditions apply to both sides.
    auto rowsFor = [&](const Operand& list) {
        return selectStatement(universe, withList(query, *index, {list}), surroundings, compared);
    };
    // For clients of town A and town B, "Both" intersects the clients found for A with those found
    // for B; "Except" keeps those of A that B lacks.
    const RowSet rows =
        combineRows(rowsFor(lists[0]), isExcept(condition) ? "EXCEPT" : "INTERSECT", rowsFor(lists[1]));
    // Without totals, the compared rows already have the columns asked for.
    if (!hasTotals) return rows;
    // "Both" counts the rows of both lists, "Except" those of the first one.
    const Query counted = withList(query, *index, isExcept(condition) ? std::vector{lists[0]} : lists);
    // The totals are computed in a further SELECT, restricted to the rows that the comparison
    // left. In the example, "Both" sums over the rows of A and B, "Except" over those of A alone.
    return selectAmong(universe, counted, surroundings, columns, rows);
}

RowSet joinedRows(const Universe& universe, const std::vector<Query>& queries,
                  const QuerySurroundings& surroundings, SelectedColumns columns) {
    RowSet rows;
    for (const Query& query : queries) {
        RowSet next = rowsOf(universe, query, surroundings, columns);
        // The first query is recognized by its address, as an equal one may follow. Its own
        // operator is ignored, as nothing stands before it. With the operators "subtract" and
        // "intersect" behind it, the first two queries are subtracted, and that result is
        // intersected with the third.
        rows = &query == &queries.front() ? next : combineRows(rows, sqlOperator(query.rowsOperator), next);
    }
    return rows;
}

// Whether two columns would have the same name, as client.name and product.name do.
bool repeatsNames(const Universe& universe, const Query& query) {
    std::set<std::string> names;
    // insert() reports whether the name is new, so the search ends at the first repeated one.
    return !std::ranges::all_of(query.results, [&](ElementId id) {
        std::string select = queriedObject(universe, id).sql.select;
        std::vector<SqlToken> tokens = tokenizeSql(select);
        // A plain column counts by the last part of its name, so client.name and product.name both
        // give "name". Anything else is compared by its whole SELECT text. Lower case makes Name
        // and name equal.
        bool isColumn = tokens.size() == 1 && !tokens[0].parts.empty();
        return names.insert(platform::toLowerUnicode(isColumn ? tokens[0].parts.back() : select)).second;
    });
}

}  // namespace

// Needs at least one query, as the first one is read without a check. It is also compared with
// itself, which always fits.
std::string querySql(const Universe& universe, const std::vector<Query>& queries,
                     const QuerySurroundings& surroundings) {
    for (const Query& query : queries) {
        requireUses(universe, query);
        requireOrder(universe, query);
        requireFitting(universe, queries.front(), query);
    }
    RowSet rows = joinedRows(universe, queries, surroundings, SelectedColumns::results);
    auto hasRepeatedNames = [&](const Query& query) { return repeatsNames(universe, query); };
    // Columns are given names only when the rows are nested and a name occurs twice. Whether they
    // are nested is known only after writing them, so the rows are then written a second time.
    if (rows.isNested && std::ranges::any_of(queries, hasRepeatedNames))
        rows = joinedRows(universe, queries, surroundings, SelectedColumns::namedResults);
    return rows.text + orderBy(queries.front(), surroundings.ProductFor(universe.Definition()));
}

// The first query is enough, as querySql() refuses others whose columns don't fit. There has to be
// one.
std::vector<ResultColumn> queryColumns(const Universe& universe, const std::vector<Query>& queries) {
    std::vector<ResultColumn> columns;
    for (ElementId id : queries.front().results) {
        QueriedObject object = queriedObject(universe, id);
        ResultColumn& column = columns.emplace_back(object.name, object.type);
        // Find() can't fail here, since queriedObject() has already thrown for an unknown id.
        column.format = (*universe.Objects().Find(id))->format;
        column.dates = object.dates;
    }
    return columns;
}

}  // namespace reporting
