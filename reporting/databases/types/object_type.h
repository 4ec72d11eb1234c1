#pragma once

#include <string>
#include <vector>

#include "reporting/databases/connection.h"
#include "reporting/databases/types/sql_type.h"
#include "reporting/universe/universe.h"

// The type of an object belongs to its SELECT text, whoever brought that.
namespace reporting {

// As far as the text tells it. ColumnType::other: only the database knows, and is asked by each query.
SqlType typeOfText(const Universe& universe, const ObjectValues& object, const ColumnDigits& digitsOf = {});

struct DatabaseType {
    ColumnType type = ColumnType::other;
    std::string name{};  // as its driver has it; empty: it has none
};

// As the database tells it. ColumnType::other: it has no values to tell it by. Throws a DatabaseError.
DatabaseType typeInDatabase(const Universe& universe, Connection& connection, const ObjectValues& object);

// The same for several objects of a server in one question, which some databases can't answer. Throws a
// DatabaseError.
std::vector<DatabaseType> typesInServer(const Universe& universe, Connection& connection,
                                        const std::vector<ElementId>& objects);

// The SELECT text, with a cast where the database can't compare values of this type: queries list each once.
std::string comparableSelect(const ObjectValues& object, const std::string& typeName,
                             const DatabaseProduct& product);

}  // namespace reporting
