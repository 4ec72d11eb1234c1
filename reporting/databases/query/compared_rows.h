#pragma once

#include "reporting/databases/query/select_statement.h"

namespace reporting {

// The rows of a query without its sorts. A condition with "Both" or "Except" compares the rows for its first
// list with those for its second one. Throws a QueryError when the universe can't serve the query.
RowSet rowsOf(const Universe& universe, const Query& query, const QuerySurroundings& surroundings,
              SelectedColumns columns = SelectedColumns::results);

}  // namespace reporting
