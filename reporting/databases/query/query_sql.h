#pragma once

#include <string>
#include <vector>

#include "reporting/databases/query/select_statement.h"
#include "reporting/databases/result_column.h"

namespace reporting {

// The SQL text of one query, or of several combined by set operators, with the sorts of the first one. Throws
// a QueryError when the universe can't serve them.
std::string querySql(const Universe& universe, const std::vector<Query>& queries,
                     const QuerySurroundings& surroundings = {});

// Empty columns with the names and types of the first query's results.
std::vector<ResultColumn> queryColumns(const Universe& universe, const std::vector<Query>& queries);

}  // namespace reporting
