/*
 * Has the PostgreSQL server write dates and times as texts, in place of the driver's conversion. A
 * query is prepared to learn its column types, then wrapped in another one that calls the columns
 * c1, c2 and so on, casts the times and restores the names. PostgresStatement tells where the part
 * to wrap begins and ends. For results that weren't wrapped, a doubtful text is checked by reading
 * its column again as a number.
 */
#include "platform/postgres_times.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string_view>

#include "platform/odbc_cell_form.h"
#include "platform/postgres_statement.h"

namespace platform {

namespace {

// Connections of ODBC 2 have other numbers.
constexpr SQLSMALLINT daysAndTimes[] = {SQL_TYPE_DATE, SQL_TYPE_TIME, SQL_DATE, SQL_TIME};

// Marks within a name are doubled, so that they don't end it early.
std::string quotedName(std::string_view name) {
    std::string quoted = "\"";
    for (char c : name) quoted.append(c == '"' ? 2 : 1, c);
    return quoted + '"';
}

// The query with other values in place of its columns. A comment may end it.
std::string selecting(const std::string& values, const std::string& columns, const std::string& sql) {
    const PostgresStatement parts(sql);
    // Begins with the semicolon, if there is one, so later statements follow the wrapped one
    // unchanged.
    const std::string others = sql.substr(parts.end);
    // A subquery in FROM can't write, so changes take the way of WITH below. "SELECT d FROM t;
    // SELECT 2" becomes SELECT CAST(c1 AS TEXT) AS "d" FROM (SELECT d FROM t) AS asked(c1); SELECT
    // 2.
    if (!parts.writes)
        return "SELECT " + values + " FROM (" + sql.substr(0, parts.end) + "\n) AS asked(" + columns + ')' +
               others;
    const std::string name = "\"asked for times\"";  // which none of its tables has
    // With UseDeclareFetch, the driver opens a cursor for what begins with WITH, and cursors can't write.
    const std::string noCursor = "/**/";
    // PostgreSQL takes changes in WITH only at the top level, so an existing WITH isn't nested.
    // Its names stay in front, and the main part joins them behind a comma as one more name.
    return noCursor + (parts.main ? sql.substr(0, parts.main) + ", " : "WITH ") + name + '(' + columns +
           ") AS (" + sql.substr(parts.main, parts.end - parts.main) + "\n) SELECT " + values + " FROM " +
           name + others;
}

// The server reads it, and runs nothing yet.
bool describe(const Odbc& odbc, SQLHSTMT statement, const std::string& query) {
    SQLSMALLINT count = 0;
    // ODBC lets a driver put off the errors of Prepare, so the columns are asked for as well.
    return odbcSucceeded(odbc.Prepare(statement, odbcText(query), static_cast<SQLINTEGER>(query.size()))) &&
           odbcSucceeded(odbc.NumResultCols(statement, &count));
}

// Behind a ROLLBACK without a transaction, the driver forgets to release what it has prepared, and can't
// prepare the next query under the same name.
bool isNameTaken(const Odbc& odbc, SQLHDBC connection, SQLHSTMT statement) {
    // Five characters of the state and the null behind them.
    std::array<SQLCHAR, 6> state{};
    SQLINTEGER number = 0;
    SQLSMALLINT length = 0;
    odbc.Error(nullptr, connection, statement, state.data(), &number, nullptr, 0, &length);
    return std::string_view(reinterpret_cast<const char*>(state.data())) == "42P05";
}

void releasePrepared(const Odbc& odbc, SQLHSTMT statement) {
    for (const char* step : {"BEGIN", "COMMIT"}) {  // it does so at the end of any transaction
        // An open cursor would keep the handle from running the next step.
        odbc.FreeStmt(statement, SQL_CLOSE);
        odbc.ExecDirect(statement, odbcText(std::string(step)), SQL_NTS);
    }
    odbc.FreeStmt(statement, SQL_CLOSE);
}

}  // namespace

// A failed question counts as another database, and the callers then leave texts as they are.
bool isPostgres(const Odbc& odbc, SQLHDBC connection) {
    std::array<char, 64> name{};
    SQLSMALLINT length = 0;
    SQLRETURN result = odbc.GetInfo(connection, SQL_DBMS_NAME, name.data(), name.size(), &length);
    return odbcSucceeded(result) && std::string_view(name.data()).starts_with("PostgreSQL");
}

std::string withTimesAsTexts(const Odbc& odbc, SQLHSTMT described, const std::string& query,
                             RepeatedHour repeatedHour) {
    SQLSMALLINT count = 0;
    odbc.NumResultCols(described, &count);
    std::string values, columns;
    bool hasTimes = false;
    for (SQLSMALLINT number = 1; number <= count; ++number) {
        std::array<SQLCHAR, 512> name{};
        SQLSMALLINT length, type = 0, digits, mayBeMissing;
        SQLULEN size;
        if (!odbcSucceeded(odbc.DescribeCol(described, static_cast<SQLUSMALLINT>(number), name.data(),
                                            name.size(), &length, &type, &size, &digits, &mayBeMissing)))
            return query;
        // The query's own names can't serve here, since two columns may share one, as in SELECT
        // a.id, b.id.
        const std::string column = 'c' + std::to_string(number);
        const bool isMoment = type == SQL_TYPE_TIMESTAMP || type == SQL_TIMESTAMP;
        const bool isTime = isMoment || std::ranges::count(daysAndTimes, type) > 0;
        // ODBC has one type for timestamps with and without a zone, so the server's name for the
        // type decides. Only a column with a zone can tell the two hours apart.
        const bool mayRepeat =
            isMoment && repeatedHour == RepeatedHour::withZone &&
            odbcTypeName(odbc, described, static_cast<SQLUSMALLINT>(number)) == "timestamptz";
        // The cast drops the offset: 02:30:00+02 becomes 02:30:00.
        const std::string onTheClock =
            isMoment ? "CAST(" + column + " AS TIMESTAMP)" : column;  // of the user
        std::string value = isTime ? "CAST(" + onTheClock + " AS TEXT)" : column;
        // In the repeated hour, 02:30 stands for two moments, and the cast back picks one of them.
        // The other differs from its column and is written with its offset. For a null, the
        // comparison isn't true, and ELSE gives null.
        if (mayRepeat)
            value = "CASE WHEN CAST(" + onTheClock + " AS TIMESTAMPTZ) <> " + column + " THEN CAST(" +
                    column + " AS TEXT) ELSE " + value + " END";
        hasTimes = hasTimes || isTime;
        const std::string separator = number > 1 ? ", " : "";
        columns += separator + column;
        values += separator + value + " AS " + quotedName(reinterpret_cast<const char*>(name.data()));
    }
    return hasTimes ? selecting(values, columns, query) : query;
}

std::string withTimesOfPostgres(const Odbc& odbc, SQLHDBC connection, SQLHSTMT statement,
                                const std::string& sql) {
    const PostgresStatement parts(sql);
    if (!parts.mayGiveRows || !isPostgres(odbc, connection)) return sql;
    // The result's columns are those of the first statement, so it is described alone. The whole
    // text is rewritten below.
    const std::string first = sql.substr(0, parts.end);
    bool isRead = describe(odbc, statement, first);
    // Tried again only for this error, and once. After another failure, the text stays as it is.
    if (!isRead && isNameTaken(odbc, connection, statement)) {
        releasePrepared(odbc, statement);
        isRead = describe(odbc, statement, first);
    }
    std::string complete = isRead ? withTimesAsTexts(odbc, statement, sql, RepeatedHour::asOnTheClock) : sql;
    // Must follow withTimesAsTexts, which still reads the columns from this handle. The caller
    // gets it back without an open result.
    odbc.FreeStmt(statement, SQL_CLOSE);
    return complete;
}

// As a number, the driver reads the beginning of what the server wrote: infinity, or the year.
std::optional<std::string> timeBehindCalendar(const Odbc& odbc, SQLHDBC connection, SQLHSTMT running,
                                              SQLUSMALLINT column, std::string_view text) {
    constexpr std::string_view noDay = "0000-00-00";
    const bool isLost = text == "9999-12-31 23:59:59" || text == "9999-01-01 00:00:00 BC" ||
                        (text.size() == noDay.size() && text.ends_with("-00-00"));
    double number = 0;
    SQLLEN length = 0;
    // The tests stop at the first that fails, so ordinary texts cost no call of the driver. SetPos
    // comes before GetData, as it puts the cursor on row 1, the only one when rows are fetched
    // singly, to read the column again.
    if (!isLost || !isPostgres(odbc, connection) ||
        !odbcSucceeded(odbc.SetPos(running, 1, SQL_POSITION, SQL_LOCK_NO_CHANGE)) ||
        !odbcSucceeded(odbc.GetData(running, column, SQL_C_DOUBLE, &number, sizeof number, &length)))
        return std::nullopt;
    if (std::isinf(number)) return number < 0 ? "-infinity" : "infinity";
    constexpr double lastYear = 9999;
    // Put as a negation so that a NaN returns here too. A year of 12024 goes on and gives
    // "12024-?-?", as the number holds no month or day.
    if (!(number > lastYear)) return std::nullopt;
    return std::to_string(static_cast<long>(number)) + "-?-?";
}

}  // namespace platform
