#pragma once

#include <string_view>

#include "reporting/databases/connection.h"
#include "reporting/universe/universe.h"

// An object has the type of its SELECT text, unless the user chooses another one.
namespace reporting {

// The type of a text that is only a column, or a total of one. ColumnType::other: only the database knows it.
ColumnType typeWithoutDatabase(const Universe& universe, std::string_view select);

// The type according to the database. ColumnType::other: SQLite has no values that would tell it. Throws a
// DatabaseError.
ColumnType typeInDatabase(const Universe& universe, Connection& connection, const ObjectValues& object);

}  // namespace reporting
