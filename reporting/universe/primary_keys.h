#pragma once

#include <optional>
#include <string>
#include <vector>

#include "reporting/universe/universe.h"

namespace reporting {

// Whether these columns of a table have all of its primary key, so that they find one row of it at most.
//
// A column of the primary key that is in a foreign one too counts as a foreign one elsewhere. Files of former
// versions don't tell that it is in both: there, those before other columns of the primary key belong to it
// as well. Nothing: a former version has left no other column of that key, so that it may be these.
std::optional<bool> havePrimaryKey(const Universe& universe, ElementId table,
                                   const std::vector<std::string>& columns);

}  // namespace reporting
