#include "reporting/databases/query/query_sql.h"

#include <algorithm>

#include "reporting/databases/query/queried_object.h"
#include "reporting/databases/query/query_error.h"

namespace mavik {

namespace {

// Databases don't agree on which of several set operators comes first, so a part that has one is made a
// table.
struct RowSet {
    std::string text;
    bool isJoined = false;

    std::string AsOperand(const char* name) const {
        return isJoined ? "SELECT * FROM (\n" + text + "\n) " + name : text;
    }
};

RowSet JoinRows(const RowSet& left, const char* rowsOperator, const RowSet& right) {
    return {left.AsOperand("rows_before") + '\n' + rowsOperator + '\n' + right.AsOperand("rows_behind"),
            true};
}

// "Both" and "Except" compare the rows for their first operand with those for the second one.
RowSet RowsOf(const Universe& universe, const Query& query, const QuerySurroundings& surroundings) {
    for (std::size_t place = 0; place < query.conditions.Count(); ++place) {
        QueryCondition condition = query.conditions.At(place);
        bool isBoth = condition.comparison == ConditionOperator::both;
        if (!isBoth && condition.comparison != ConditionOperator::except) continue;
        std::vector<Operand> operands = condition.operands;
        operands.resize(2);
        RowSet rows[2];
        for (std::size_t side : {0, 1}) {
            Query half = query;
            condition.comparison = ConditionOperator::inList;
            condition.operands = {operands[side]};
            half.conditions.Replace(place, condition);
            rows[side] = RowsOf(universe, half, surroundings);
        }
        return JoinRows(rows[0], isBoth ? "INTERSECT" : "EXCEPT", rows[1]);
    }
    return {selectStatement(universe, query, surroundings)};
}

const char* SqlOperator(RowsOperator rowsOperator) {
    switch (rowsOperator) {
        case RowsOperator::intersect: return "INTERSECT";
        case RowsOperator::subtract: return "EXCEPT";
        default: return "UNION";
    }
}

// By their places among the results, which works for joined queries too. Sorts on other objects are left out.
std::string OrderBy(const Query& query) {
    std::string text;
    for (const Sort& sort : query.sorts) {
        auto result = std::ranges::find(query.results, sort.object);
        if (result == query.results.end()) continue;
        text += (text.empty() ? "\nORDER BY " : ", ") + std::to_string(result - query.results.begin() + 1) +
                (sort.isAscending ? "" : " DESC");
    }
    return text;
}

}  // namespace

std::string querySql(const Universe& universe, const std::vector<Query>& queries,
                     const QuerySurroundings& surroundings) {
    RowSet rows;
    for (const Query& query : queries) {
        if (query.results.size() != queries.front().results.size()) {
            throw QueryError("The query \"" + query.name + "\" doesn't have as many results as \"" +
                             queries.front().name + "\", so their rows can't be joined.");
        }
        RowSet next = RowsOf(universe, query, surroundings);
        rows = &query == &queries.front() ? next : JoinRows(rows, SqlOperator(query.rowsOperator), next);
    }
    return rows.text + OrderBy(queries.front());
}

std::vector<ResultColumn> queryColumns(const Universe& universe, const std::vector<Query>& queries) {
    std::vector<ResultColumn> columns;
    for (ElementId id : queries.front().results) {
        QueriedObject object = queriedObject(universe, id);
        columns.emplace_back(object.name, object.type).format = (*universe.Objects().Find(id))->format;
    }
    return columns;
}

}  // namespace mavik
