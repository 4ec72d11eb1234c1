#include "reporting/databases/sql_check.h"

#include "reporting/databases/query/routes.h"
#include "reporting/universe/item_sql.h"
#include "reporting/universe/sql_tables.h"
#include "reporting/universe/totals.h"

namespace reporting {

namespace {

// Asks as queries do: each value once, which databases refuse for some types, and totals by groups.
// The line ends keep a comment in one text away from what follows.
std::string statementOf(const Universe& universe, const ItemSql& sql) {
    bool isCondition = sql.select.empty();
    bool hasTotals = !findTotals(isCondition ? sql.where : sql.select).empty();
    std::string statement = isCondition ? (hasTotals ? "SELECT MIN(1)" : "SELECT 1")
                                        : (hasTotals ? "SELECT " : "SELECT DISTINCT ") + sql.select;
    const char* separator = "\nFROM ";
    for (ElementId id : sql.tables) {
        const Table* table = universe.Tables().Find(id);
        if (!table) continue;
        statement += separator + textInFrom(universe, **table);
        separator = ", ";
    }
    if (sql.where.empty()) return statement;
    return statement + (isCondition && hasTotals ? "\nHAVING " : "\nWHERE ") + sql.where;
}

template <class ReadSql>
std::string faultOfText(const Universe& universe, Connection& connection, const std::string& text,
                        ReadSql readSql) {
    if (cutSql(text).empty()) return "It has no SQL text.";
    try {
        ItemSql sql = readSql();
        connection.Prepare(statementOf(universe, sql));
        return "";
    } catch (const UniverseError& error) {
        return error.what();
    } catch (const ConnectionLost&) {
        throw;
    } catch (const DatabaseError& error) {
        return error.what();
    }
}

const char* nameOf(ColumnType type) {
    switch (type) {
        case ColumnType::number: return "a number";
        case ColumnType::date: return "a date";
        case ColumnType::time: return "a time";
        default: return "a text";
    }
}

}  // namespace

std::string faultOf(const Universe& universe, Connection& connection, const ObjectValues& object) {
    if (lacksTable(universe, object)) return "It counts rows, but names no table. Choose one under Tables.";
    return faultOfText(universe, connection, object.select, [&] { return sqlOf(universe, object); });
}

std::string faultOf(const Universe& universe, Connection& connection, const ConditionValues& condition) {
    return faultOfText(universe, connection, condition.where, [&] { return sqlOf(universe, condition); });
}

std::string faultOf(const Universe& universe, Connection& connection, const JoinValues& join) {
    return faultOfText(universe, connection, join.text, [&] {
        return ItemSql{"", join.text, tablesIn(universe, join.text)};
    });
}

std::string typeFaultOf(const Universe& universe, const ObjectValues& object) {
    std::vector<SqlPiece> pieces = cutSql(object.select);
    if (pieces.size() != 1 || pieces[0].kind != SqlPiece::Kind::name) return "";
    const Table* table = findTableIn(universe, pieces[0]);
    const TableColumn* column = table ? universe.FindColumn(*table, pieces[0].parts.back()) : nullptr;
    if (!column || column->type == ColumnType::other ||
        nameOf(column->type) == std::string_view(nameOf(object.type)))
        return "";
    return std::string("its column is ") + nameOf(column->type) + ", not " + nameOf(object.type);
}

}  // namespace reporting
