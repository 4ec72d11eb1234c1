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
