#pragma once

#include <cstdint>
#include <string>

#include "reporting/databases/query/query.h"
#include "reporting/databases/query/query_surroundings.h"
#include "reporting/databases/query/select_text.h"
#include "reporting/universe/universe.h"

// A query becomes one SQL text. `asked_query` reads what it asks for, and `measures` puts totals of the same
// rows together. `row_conditions` has the ways to fulfil the conditions, `routes` the joins that lead to the
// other objects. Totals of different rows have a SELECT each, joined by UNION ALL, with one GROUP BY around.
// Where a join would repeat a measure's rows, `related_rows` first finds which values belong to them.
// `compared_rows` does "Both" and "Except".
namespace reporting {

enum class SelectedColumns : std::uint8_t {
    results,
    namedResults,  // value_1, value_2 ...
    values         // only results that are no totals, named likewise. When there are none: 1 for any row
};

// The rows of a query without sorts. Throws a QueryError when the universe can't serve it.
RowSet selectStatement(const Universe& universe, const Query& query, const QuerySurroundings& surroundings,
                       SelectedColumns columns = SelectedColumns::results);

// Only those of the rows whose values are among the chosen ones, which were selected as `values`.
RowSet selectAmong(const Universe& universe, const Query& query, const QuerySurroundings& surroundings,
                   SelectedColumns columns, const RowSet& chosen);

}  // namespace reporting
