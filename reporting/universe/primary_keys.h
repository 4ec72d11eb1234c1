#pragma once

#include <optional>
#include <string>
#include <vector>

#include "reporting/universe/universe.h"

namespace reporting {

// The columns of a table's primary key. One that is in a foreign key too counts as a foreign one elsewhere.
// Files of former versions don't tell that it is in both: there, those before other columns of the primary
// key belong to it as well.
std::vector<std::string> primaryKeyOf(const Universe& universe, ElementId table);

// Whether these columns of a table have all of its primary key, so that they find one row of it at most.
// Nothing: a former version has left no other column of that key, so that it may be these.
std::optional<bool> havePrimaryKey(const Universe& universe, ElementId table,
                                   const std::vector<std::string>& columns);

}  // namespace reporting
