/*
 * Checks the SQL of objects, conditions and joins by building a small statement around it and
 * having the database prepare that. The overloads of faultOf first look for mistakes that they can
 * explain better than a database, and leave the rest to faultOfText. Their answer is a message for
 * the user, or an empty text if nothing was found. typeFaultOf separately compares the type that
 * the database reports with the one chosen for the object.
 */
#include "reporting/databases/sql_check.h"

#include "reporting/databases/query/route.h"
#include "reporting/databases/types/object_type.h"
#include "reporting/universe/item_sql.h"
#include "reporting/universe/sql_tables.h"
#include "reporting/universe/totals.h"

namespace reporting {

namespace {

// Explains the error for a misspelled @Select or @Where, which databases take for a variable.
std::string withUnknownReference(const std::string& refusal, std::string_view sql) {
    // Looks for a name with "@" directly before a parenthesis. With "@Selct(Customer\City)" the
    // message starts with "@Selct is neither", and the database's refusal follows. An "@" alone
    // doesn't count.
    const std::vector<SqlToken> tokens = tokenizeSql(sql);
    for (std::size_t i = 0; i + 1 < tokens.size(); i++) {
        const std::string_view token = tokens[i].In(sql);
        if (token.size() > 1 && token.front() == '@' && tokens[i + 1].In(sql) == "(")
            return std::string(token) +
                   " is neither @Select(Class\\Object) nor @Where(Class\\Condition): " + refusal;
    }
    return refusal;
}

template <class ReadSql>
std::string faultOfText(const Universe& universe, Connection& connection, const std::string& text,
                        ReadSql readSql) {
    if (tokenizeSql(text).empty()) return "It has no SQL text.";
    // Declared outside the try block, as the handler below needs the SQL that was read. It is
    // still empty if reading it failed.
    ItemSql sql;
    // Errors of the universe and refusals by the database become the answer. A lost connection
    // says nothing about the text, so it goes on to the caller, and its handler has to stand
    // before the one for DatabaseError to be sure of that.
    try {
        sql = readSql();
        connection.Prepare(unjoinedStatement(universe, sql));
        return "";
    } catch (const UniverseError& error) {
        return error.what();
    } catch (const ConnectionLost&) {
        throw;
    } catch (const DatabaseError& error) {
        return withUnknownReference(error.what(), sql.select + ' ' + sql.where);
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

// The line breaks end a comment at the end of each text.
std::string unjoinedStatement(const Universe& universe, const ItemSql& sql) {
    // SQL without a select part is a condition or a join, and needs a column to select. Without
    // totals, "a.x > 5" gives SELECT 1 FROM a WHERE a.x > 5. With totals, "SUM(a.x) > 5" gives
    // SELECT MIN(1) FROM a HAVING SUM(a.x) > 5, because WHERE can't contain totals, and the total
    // MIN(1) makes all rows one group.
    bool isCondition = sql.select.empty();
    bool hasTotals = !findTotals(isCondition ? sql.where : sql.select).empty();
    std::string statement = hasTotals ? "SELECT " : "SELECT DISTINCT ";
    if (isCondition) {
        statement = hasTotals ? "SELECT MIN(1)" : "SELECT 1";
    } else {
        statement += sql.select;
    }
    // The separator changes after the first table that is written, so tables that aren't found
    // leave no stray comma, and without any table there is no FROM.
    const char* separator = "\nFROM ";
    for (ElementId id : sql.tables) {
        const Table* table = universe.Tables().Find(id);
        if (!table) continue;
        statement += separator + textInFrom(universe, **table);
        separator = ", ";
    }
    if (!sql.where.empty()) statement += (isCondition && hasTotals ? "\nHAVING " : "\nWHERE ") + sql.where;
    return statement;
}

std::string faultOf(const Universe& universe, Connection& connection, const ObjectValues& object) {
    const std::vector<SqlToken> tokens = tokenizeSql(object.select);
    if (!tokens.empty() && tokens[0].IsWord("select"))
        return "Only what a query has between SELECT and FROM belongs here, such as customer.city. A whole "
               "one "
               "can stand in parentheses, if it gives one value.";
    // A missing table that can be named explains more than the general advice to choose one, so it
    // is looked for first.
    if (lacksTable(universe, object)) {
        const std::string missing = missingTable(universe, expandIfWhole(universe, object.select));
        if (!missing.empty()) return "It names " + missing + ", but the universe has no such table.";
        return "It counts rows, but names no table. Choose one under Tables.";
    }
    return faultOfText(universe, connection, object.select, [&] { return sqlOf(universe, object); });
}

std::string faultOf(const Universe& universe, Connection& connection, const ConditionValues& condition) {
    return faultOfText(universe, connection, condition.where, [&] { return sqlOf(universe, condition); });
}

std::string faultOf(const Universe& universe, Connection& connection, const JoinValues& join) {
    if (const std::vector<Total> totals = findTotals(join.text); !totals.empty()) {
        const std::string total(totals.front().In(join.text));
        return "A join compares single rows, which have no " + total +
               ". Write a query in parentheses: (SELECT " + total + " FROM ...).";
    }
    // The condition of the join takes the place of a WHERE, with an empty select part, so it is
    // checked like a condition.
    return faultOfText(universe, connection, join.text, [&] {
        return ItemSql{"", join.text, tablesIn(universe, join.text)};
    });
}

std::string typeFaultOf(const Universe& universe, Connection& connection, const ObjectValues& object) {
    if (!object.databaseFormat.empty()) return "";  // dates that the database keeps as texts
    const ColumnType type = typeInDatabase(universe, connection, object);
    // The names are compared rather than the types, so types that share a wording don't differ.
    // One side is a string_view because two plain pointers would be compared by address.
    if (type == ColumnType::other || nameOf(type) == std::string_view(nameOf(object.type))) return "";
    std::vector<SqlToken> tokens = tokenizeSql(object.select);
    // A single name is a column, so the message says "its column is a text, not a number". For an
    // expression it says "it gives" instead.
    bool isColumn = tokens.size() == 1 && tokens[0].kind == SqlToken::Kind::name;
    return std::string(isColumn ? "its column is " : "it gives ") + nameOf(type) + ", not " +
           nameOf(object.type);
}

}  // namespace reporting
