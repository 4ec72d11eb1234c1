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

ResultColumn columnInServer(const Universe& universe, Connection& connection, const ObjectValues& object) {
    std::string statement = unjoinedStatement(universe, sqlOf(universe, object), UnjoinedValues::all);
    return connection.Read("SELECT * FROM (\n" + statement + "\n) typed WHERE 1=0").columns.at(0);
}

static ColumnType typeOfColumn(const ResultColumn& column, ColumnType told) {
    switch (column.Type()) {
        case ValueType::number: return ColumnType::number;
        case ValueType::date: return told == ColumnType::time ? told : ColumnType::date;
        default: return ColumnType::text;
    }
}

DatabaseType typeInDatabase(const Universe& universe, Connection& connection, const ObjectValues& object) {
    ColumnType told = typeOfText(universe, object).type;
    if (connection.Product().hasColumnTypes) {
        ResultColumn column = columnInServer(universe, connection, object);
        return {typeOfColumn(column, told), column.typeName};
    }
    std::string statement = unjoinedStatement(universe, sqlOf(universe, object));
    if (told != ColumnType::other) return {told};
    return {
        typesOfValues(connection, "(SELECT NULL AS value WHERE 0 UNION ALL " + statement + "\n)", {"value"})
            .front()};
}

}  // namespace reporting
