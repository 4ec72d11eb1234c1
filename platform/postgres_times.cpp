#include "platform/postgres_times.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "platform/letter_case.h"

namespace platform {

namespace {

// Connections of ODBC 2 have other numbers.
constexpr SQLSMALLINT daysAndTimes[] = {SQL_TYPE_DATE, SQL_TYPE_TIME, SQL_DATE, SQL_TIME};

std::string quotedName(std::string_view name) {
    std::string quoted = "\"";
    for (char c : name) quoted.append(c == '"' ? 2 : 1, c);
    return quoted + '"';
}

bool isPostgres(const Odbc& odbc, SQLHDBC connection) {
    std::array<char, 64> name{};
    SQLSMALLINT length = 0;
    SQLRETURN result = odbc.GetInfo(connection, SQL_DBMS_NAME, name.data(), name.size(), &length);
    return odbcSucceeded(result) && std::string_view(name.data()).starts_with("PostgreSQL");
}

std::string_view withoutBeginning(std::string_view sql) {
    for (;;) {
        sql.remove_prefix(std::min(sql.find_first_not_of(" \t\r\n("), sql.size()));
        const std::string_view end = sql.starts_with("--") ? "\n" : sql.starts_with("/*") ? "*/" : "";
        if (end.empty()) return sql;
        sql.remove_prefix(std::min(sql.find(end), sql.size() - end.size()) + end.size());
    }
}

// What begins otherwise isn't worth a question to the server.
bool beginsAsQuery(std::string_view sql) {
    sql = withoutBeginning(sql);
    return std::ranges::any_of(
        std::array<std::string_view, 4>{"select", "with", "values", "table"},
        [&](std::string_view word) { return equalNoCase(sql.substr(0, word.size()), word); });
}

}  // namespace

std::string withTimesAsTexts(const Odbc& odbc, SQLHSTMT described, const std::string& query) {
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
        const std::string column = 'c' + std::to_string(number);
        std::string value = column;
        const bool isMoment = type == SQL_TYPE_TIMESTAMP || type == SQL_TIMESTAMP;
        if (isMoment) value = "CAST(" + value + " AS TIMESTAMP)";  // in the user's time zone
        const bool isTime = isMoment || std::ranges::count(daysAndTimes, type) > 0;
        if (isTime) value = "CAST(" + value + " AS TEXT)";
        hasTimes = hasTimes || isTime;
        const std::string separator = number > 1 ? ", " : "";
        columns += separator + column;
        values += separator + value + " AS " + quotedName(reinterpret_cast<const char*>(name.data()));
    }
    // A comment may end the query.
    return hasTimes ? "SELECT " + values + " FROM (" + query + "\n) AS asked(" + columns + ')' : query;
}

std::string withTimesOfPostgres(const Odbc& odbc, SQLHDBC connection, SQLHSTMT statement,
                                const std::string& sql) {
    if (!beginsAsQuery(sql) || !isPostgres(odbc, connection)) return sql;
    const std::string query = sql.substr(0, sql.find_last_not_of("; \t\r\n") + 1);
    const std::string question = "SELECT * FROM (" + query + "\n) AS asked LIMIT 0";
    const bool isQuery = odbcSucceeded(odbc.ExecDirect(statement, odbcText(question), SQL_NTS));
    std::string complete = isQuery ? withTimesAsTexts(odbc, statement, query) : sql;
    odbc.FreeStmt(statement, SQL_CLOSE);
    return complete;
}

}  // namespace platform
