#include "reporting/databases/types/object_type.h"

#include "reporting/databases/sql_check.h"
#include "reporting/databases/types/value_types.h"
#include "reporting/universe/item_sql.h"

namespace reporting {

SqlType typeOfText(const Universe& universe, const ObjectValues& object, const ColumnDigits& digitsOf) try {
    ItemSql sql = sqlOf(universe, object);
    return typeOfSql(universe, sql.select, sql.tables, digitsOf);
} catch (const UniverseError&) {  // it refers to nothing, or to itself
    return {};
}

// Servers tell the types of a query's columns, also when it gives no rows.
static ColumnType typeInServer(Connection& connection, const std::string& statement, ColumnType told) {
    ResultSet none = connection.Read("SELECT * FROM (\n" + statement + "\n) typed WHERE 1=0");
    switch (none.columns.front().Type()) {
        case ValueType::number: return ColumnType::number;
        case ValueType::date: return told == ColumnType::time ? told : ColumnType::date;
        default: return ColumnType::text;
    }
}

ColumnType typeInDatabase(const Universe& universe, Connection& connection, const ObjectValues& object) {
    std::string statement = unjoinedStatement(universe, sqlOf(universe, object));
    ColumnType told = typeOfText(universe, object).type;
    if (connection.Information(SQL_DBMS_NAME) != "SQLite") return typeInServer(connection, statement, told);
    if (told != ColumnType::other) return told;
    return typesOfValues(connection, "(SELECT NULL AS value WHERE 0 UNION ALL " + statement + "\n)",
                         {"value"})
        .front();
}

}  // namespace reporting
