#pragma once

#include <optional>
#include <string>
#include <vector>

#include "reporting/databases/connection.h"
#include "reporting/universe/structure_elements.h"

namespace reporting {

// SQLite knows no types for what is computed, such as the columns of many views: they are those of the
// values. Tells them for the named columns of a table or of a subquery in parentheses, by some of its rows.
// ColumnType::other: there are no values, or the question took too long. Throws a ConnectionLost.
std::vector<ColumnType> typesOfValues(Connection& connection, const std::string& rows,
                                      const std::vector<std::string>& columns);

}  // namespace reporting
