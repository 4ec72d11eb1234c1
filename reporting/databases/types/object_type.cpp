#include "reporting/databases/types/object_type.h"

#include <ranges>

#include "reporting/databases/catalogue.h"
#include "reporting/databases/sql_check.h"
#include "reporting/databases/types/value_types.h"
#include "reporting/universe/item_sql.h"
#include "reporting/universe/totals.h"

namespace reporting {

SqlType typeOfText(const Universe& universe, const ObjectValues& object, const ColumnDigits& digitsOf) try {
    ItemSql sql = sqlOf(universe, object);
    return typeOfSql(universe, sql.select, sql.tables, digitsOf);
} catch (const UniverseError&) {  // it refers to nothing, or to itself
    return {};
}

static std::string questionForType(const Universe& universe, const ObjectValues& object) {
    std::string statement = unjoinedStatement(universe, sqlOf(universe, object), UnjoinedValues::all);
    return "SELECT * FROM (\n" + statement + "\n) typed WHERE 1=0";
}

static ResultColumn columnInServer(const Universe& universe, Connection& connection,
                                   const ObjectValues& object) {
    return connection.Read(questionForType(universe, object)).columns.at(0);
}

static ColumnType typeOfColumn(const ResultColumn& column, ColumnType told) {
    switch (column.Type()) {
        case ValueType::number: return ColumnType::number;
        case ValueType::date: return told == ColumnType::time ? told : ColumnType::date;
        default: return ColumnType::text;
    }
}

static DatabaseType typeOfServer(const Universe& universe, const ObjectValues& object,
                                 const ResultColumn& column) {
    return {typeOfColumn(column, typeOfText(universe, object).type), column.typeName};
}

std::vector<DatabaseType> typesInServer(const Universe& universe, Connection& connection,
                                        const std::vector<ElementId>& objects) {
    std::string question;
    for (ElementId id : objects)
        question += (question.empty() ? "SELECT (" : ", (") +
                    questionForType(universe, **universe.Objects().Find(id)) + ')';
    const ResultSet answer = connection.Read(question);
    std::vector<DatabaseType> types;
    for (std::size_t place = 0; place < objects.size(); ++place)
        types.push_back(
            typeOfServer(universe, **universe.Objects().Find(objects[place]), answer.columns.at(place)));
    return types;
}

// Each of several totals stands in a column of its own when a query has measures of other tables too.
static std::string withTotalsAs(std::string text, std::string_view type) {
    const std::vector<Total> totals = findTotals(text);
    if (!totals.empty() && totals.front().length == text.size()) return text;
    for (const Total& total : totals | std::views::reverse) {
        if (total.isNumber && !total.isCount)
            text.replace(total.start, total.length,
                         "CAST(" + std::string(total.In(text)) + " AS " + std::string(type) + ')');
    }
    return text;
}

std::string comparableSelect(const ObjectValues& object, const std::string& typeName,
                             const DatabaseProduct& product) {
    for (const auto& [name, comparable] : product.comparableTypes) {
        const bool isNumber = columnTypeNamed(std::string(comparable)) == ColumnType::number;
        if (name == typeName && isNumber == (object.type == ColumnType::number))
            return "CAST(" + (isNumber ? withTotalsAs(object.select, comparable) : object.select) + "\n AS " +
                   std::string(comparable) + ')';
    }
    return object.select;
}

DatabaseType typeInDatabase(const Universe& universe, Connection& connection, const ObjectValues& object) {
    if (connection.Product().hasColumnTypes)
        return typeOfServer(universe, object, columnInServer(universe, connection, object));
    ColumnType told = typeOfText(universe, object).type;
    std::string statement = unjoinedStatement(universe, sqlOf(universe, object));
    if (told != ColumnType::other) return {told};
    return {
        typesOfValues(connection, "(SELECT NULL AS value WHERE 0 UNION ALL " + statement + "\n)", {"value"})
            .front()};
}

}  // namespace reporting
