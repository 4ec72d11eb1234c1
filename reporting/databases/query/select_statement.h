#pragma once

#include <cstdint>
#include <string>

#include "reporting/databases/query/query.h"
#include "reporting/databases/query/query_surroundings.h"
#include "reporting/databases/query/select_text.h"
#include "reporting/universe/universe.h"

// Writes a query as one SQL text. `asked_query` reads the query with the SQL of its objects, and `measures`
// groups totals by the rows that they are computed from. `row_conditions` writes the conditions, and
// `route_finder` finds the joins. Each group of totals has a SELECT, and UNION ALL combines them within one
// GROUP BY. Where a join would repeat a measure's rows, `related_rows` first finds which values belong to
// them. `query_sql` adds "Both" and "Except".
namespace reporting {

enum class SelectedColumns : std::uint8_t {
    results,
    namedResults,  // the same, named value_1, value_2 ...
    values         // only results without totals, named likewise; if there are none, a 1 for any row
};

// The rows of a query without its sorts. Throws a QueryError when the universe can't serve it.
RowSet selectStatement(const Universe& universe, const Query& query, const QuerySurroundings& surroundings,
                       SelectedColumns columns = SelectedColumns::results);

// The same, but only for rows whose values are in `chosen`, which was selected as `values`.
RowSet selectAmong(const Universe& universe, const Query& query, const QuerySurroundings& surroundings,
                   SelectedColumns columns, const RowSet& chosen);

}  // namespace reporting
