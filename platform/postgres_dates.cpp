/*
 * Rewrites a prepared query so that the server itself turns dates and timestamps into text. The
 * column types come from the prepared handle. The statement then moves into a WITH part whose
 * columns are called c1, c2 and so on, and an outer SELECT casts the dates and restores the names.
 * A statement without such columns comes back as it was.
 */
#include "platform/postgres_dates.h"

#include <array>
#include <string_view>

namespace platform {

bool isPostgres(const Odbc& odbc, SQLHDBC connection) {
    std::array<char, 64> name{};
    SQLSMALLINT length = 0;
    const SQLRETURN result = odbc.GetInfo(connection, SQL_DBMS_NAME, name.data(), name.size(), &length);
    return odbcSucceeded(result) && std::string_view(name.data()).starts_with("PostgreSQL");
}

// Doubles a quotation mark within the name, as SQL asks: a"b becomes "a""b".
static std::string quotedName(std::string_view name) {
    std::string quoted = "\"";
    for (char c : name) quoted.append(c == '"' ? 2 : 1, c);
    return quoted + '"';
}

std::string withDatesAsTexts(const Odbc& odbc, SQLHSTMT prepared, const std::string& statement) {
    SQLSMALLINT count = 0;
    // A count of 0 skips the loop, so the statement comes back unchanged.
    odbc.NumResultCols(prepared, &count);
    std::string values, columns;
    bool hasDates = false;
    for (SQLSMALLINT number = 1; number <= count; ++number) {
        std::array<SQLCHAR, 512> name{};
        SQLSMALLINT length, type = 0, digits, mayBeMissing;
        SQLULEN size;
        odbc.DescribeCol(prepared, static_cast<SQLUSMALLINT>(number), name.data(), name.size(), &length,
                         &type, &size, &digits, &mayBeMissing);
        const std::string column = 'c' + std::to_string(number), separator = number > 1 ? ", " : "";
        std::string value = column;
        if (type == SQL_TYPE_DATE || type == SQL_DATE) value = "CAST(" + column + " AS TEXT)";
        if (type == SQL_TYPE_TIMESTAMP || type == SQL_TIMESTAMP) {
            // As summer time ends, clocks show an hour twice. Then the zone tells the moments apart.
            const std::string onClock = "CAST(" + column + " AS TIMESTAMP)";
            // If the clock time cast back gives the same moment, the short text is enough.
            // Otherwise the text keeps its offset. A null fails the comparison and stays null
            // through ELSE.
            value = "CASE WHEN CAST(" + onClock + " AS TIMESTAMPTZ) = " + column + " THEN CAST(" + onClock +
                    " AS TEXT) ELSE CAST(" + column + " AS TEXT) END";
        }
        hasDates = hasDates || value != column;
        columns += separator + column;
        values += separator + value + " AS " + quotedName(reinterpret_cast<const char*>(name.data()));
    }
    if (!hasDates) return statement;
    // A semicolon can't stand within the parentheses of WITH, so "SELECT 1; " is cut to "SELECT
    // 1".
    const std::string whole = statement.substr(0, statement.find_last_not_of("; \t\r\n") + 1);
    // The line end closes a comment at the end of the statement.
    return "WITH asked(" + columns + ") AS (" + whole + "\n) SELECT " + values + " FROM asked";
}

}  // namespace platform
