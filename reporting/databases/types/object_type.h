#pragma once

#include <string_view>

#include "reporting/databases/connection.h"
#include "reporting/universe/universe.h"

// The type of an object is that of its SELECT text, unless a user has chosen another one.
namespace reporting {

// Of a text that is a column, or a total of one: no database needs to be asked. ColumnType::other: it may
// compute anything.
ColumnType typeWithoutDatabase(const Universe& universe, std::string_view select);

// As the database tells it. ColumnType::other: SQLite has no value to tell it by. Throws a DatabaseError.
ColumnType typeInDatabase(const Universe& universe, Connection& connection, const ObjectValues& object);

}  // namespace reporting
