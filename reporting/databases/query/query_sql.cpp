#include "reporting/databases/query/query_sql.h"

#include <algorithm>

#include "reporting/databases/query/compared_rows.h"
#include "reporting/databases/query/queried_object.h"
#include "reporting/databases/query/query_error.h"

namespace mavik {

namespace {

const char* SqlOperator(RowsOperator rowsOperator) {
    switch (rowsOperator) {
        case RowsOperator::intersect: return "INTERSECT";
        case RowsOperator::subtract: return "EXCEPT";
        default: return "UNION";
    }
}

const char* NameOf(ValueType type) {
    switch (type) {
        case ValueType::number: return "a number";
        case ValueType::date: return "a date";
        default: return "a text";
    }
}

// The rows of both are joined column by column.
void RequireFitting(const Universe& universe, const Query& first, const Query& query) {
    std::string names = '"' + query.name + "\" and \"" + first.name + '"';
    if (query.results.size() != first.results.size()) {
        throw QueryError("The rows of the queries " + names +
                         " can't be joined, as one has more results than the other.");
    }
    for (std::size_t place = 0; place < query.results.size(); ++place) {
        QueriedObject result = queriedObject(universe, query.results[place]);
        QueriedObject above = queriedObject(universe, first.results[place]);
        if (result.type == above.type) continue;
        throw QueryError("The columns of the queries " + names + " don't fit together: \"" + result.name +
                         "\" is " + NameOf(result.type) + ", but \"" + above.name +
                         "\" in the same place is " + NameOf(above.type) +
                         ". Put the results of both into the same order.");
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
        RequireFitting(universe, queries.front(), query);
        RowSet next = rowsOf(universe, query, surroundings);
        rows = &query == &queries.front() ? next : joinRows(rows, SqlOperator(query.rowsOperator), next);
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
