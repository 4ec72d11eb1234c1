#pragma once

#include <string>
#include <vector>

#include "reporting/universe/universe.h"

namespace reporting {

// Whether a column is known to be in the primary key.
bool isPrimary(const TableColumn& column);

// The columns of a table's primary key. A column that is in a foreign key as well has ColumnKey::foreign and
// isPrimaryToo. Files of former versions lack isPrimaryToo: there, columns of foreign keys count if they
// stand before another column of the primary key.
std::vector<std::string> primaryKeyOf(const Universe& universe, ElementId table);

// Whether these columns contain the table's primary key, and so find one row at most.
bool havePrimaryKey(const Universe& universe, ElementId table, const std::vector<std::string>& columns);

}  // namespace reporting
