/*
 * Tells the type of an object's SELECT text, first from the universe alone and only then by the
 * database. A text that is one column, or one total of a column, is looked up among the universe's
 * tables. For others a statement is built, which the database prepares or whose values are
 * examined.
 */
#include "reporting/databases/types/object_type.h"

#include "reporting/databases/catalogue.h"
#include "reporting/databases/sql_check.h"
#include "reporting/databases/types/value_types.h"
#include "reporting/universe/item_sql.h"
#include "reporting/universe/sql_tables.h"
#include "reporting/universe/totals.h"

namespace reporting {

ColumnType typeWithoutDatabase(const Universe& universe, std::string_view select) {
    const std::string sql = expandIfWhole(universe, select);
    const std::vector<SqlToken> tokens = tokenizeSql(sql);
    const std::vector<Total> totals = findTotals(sql);
    // The total has to span the text from its first token to the end of its last: sum(a) does,
    // sum(a)/2 doesn't. The test for an empty list comes first, as the others need totals[0].
    const bool isTotal = !totals.empty() && totals[0].start == tokens.front().start &&
                         totals[0].length == tokens.back().start + tokens.back().length - totals[0].start;
    if (isTotal && totals[0].isNumber) return ColumnType::number;
    const bool isTotalOfColumn = isTotal && tokens.size() == 4;  // max(column)
    if (tokens.size() != 1 && !isTotalOfColumn) return ColumnType::other;
    const SqlToken& name = tokens[isTotalOfColumn ? 2 : 0];
    const Table* table = findTableIn(universe, name);
    const TableColumn* column = table ? universe.FindColumn(*table, name.parts.back()) : nullptr;
    return column ? column->type : ColumnType::other;
}

static ColumnType typeOf(const ResultColumn& column) {
    switch (column.Type()) {
        case ValueType::number: return ColumnType::number;
        case ValueType::date: {
            // A time also arrives as ValueType::date, so that only the name of the column's type
            // tells them apart.
            const bool isTime = columnTypeNamed(column.typeName) == ColumnType::time;
            return isTime ? ColumnType::time : ColumnType::date;
        }
        case ValueType::text: return ColumnType::text;
    }
    return ColumnType::other;
}

ColumnType typeInDatabase(const Universe& universe, Connection& connection, const ObjectValues& object) {
    const ColumnType known = typeWithoutDatabase(universe, object.select);
    if (known != ColumnType::other) return known;
    const std::string statement = unjoinedStatement(universe, sqlOf(universe, object));
    if (connection.Product().hasColumnTypes) return typeOf(connection.Prepare(statement).at(0));
    // The first SELECT gives no row, but names the column "value". The line break keeps a comment
    // at the end of the statement from swallowing the parenthesis.
    const std::string values = "(SELECT NULL AS value WHERE 0 UNION ALL " + statement + "\n)";
    return typesOfValues(connection, values, {"value"}).front();
}

}  // namespace reporting
