#pragma once

#include <optional>
#include <string>
#include <vector>

#include "reporting/databases/connection.h"
#include "reporting/universe/structure_elements.h"

namespace reporting {

// Finds the types of columns by their values, as SQLite has no types for computed columns, such as many of
// views. Reads some rows of a table, or of a subquery in parentheses. ColumnType::other: there are no values,
// or the query took too long. Throws a ConnectionLost.
std::vector<ColumnType> typesOfValues(Connection& connection, const std::string& rows,
                                      const std::vector<std::string>& columns);

}  // namespace reporting
