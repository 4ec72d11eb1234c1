#pragma once

#include "reporting/databases/query/select_statement.h"

namespace reporting {

// The rows of a query without sorts, also with "Both" and "Except": these compare the rows for their first
// list with those for their second one. Throws a QueryError when the universe can't serve the query.
RowSet rowsOf(const Universe& universe, const Query& query, const QuerySurroundings& surroundings,
              SelectedColumns columns = SelectedColumns::results);

}  // namespace reporting
