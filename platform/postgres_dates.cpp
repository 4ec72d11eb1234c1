#include "platform/postgres_dates.h"

#include <array>
#include <cmath>

#include "platform/odbc_cell_form.h"

namespace platform {

namespace {

constexpr std::string_view someDay = "0000-00-00";

std::string quotedName(const std::string& name) {
    std::string quoted = "\"";
    for (char c : name) quoted.append(c == '"' ? 2 : 1, c);
    return quoted + '"';
}

}  // namespace

bool PostgresDates::IsPostgres() const {
    std::array<char, 64> name{};
    SQLSMALLINT length = 0;
    SQLRETURN result = odbc.GetInfo(connection, SQL_DBMS_NAME, name.data(), name.size(), &length);
    return odbcSucceeded(result) && std::string_view(name.data()).starts_with("PostgreSQL");
}

std::optional<std::string> PostgresDates::BeyondDriver(SQLUSMALLINT column, SQLULEN row,
                                                       std::string_view text) {
    const bool isDay = text.size() == someDay.size() && text[4] == '-' && text[7] == '-';
    if (text == "9999-12-31 23:59:59" || text == "9999-01-01 00:00:00 BC" ||
        (isDay && text.ends_with("-00-00")))
        return IsPostgres() ? LateDate(column, row) : std::nullopt;
    // The table is asked once for its days before the year 1, when a day comes that is likely to be one.
    constexpr std::string_view firstUsualYear = "1583";
    if (!isDay || (text >= firstUsualYear && !daysBefore.contains(column)) || !IsPostgres())
        return std::nullopt;
    const DaysBefore& days = DaysBeforeIn(column);
    auto day = days.find(text);
    return day == days.end() ? std::nullopt : std::optional(day->first + day->second);
}

// As a number, the driver reads the beginning of what the server wrote: infinity, or the year.
std::optional<std::string> PostgresDates::LateDate(SQLUSMALLINT column, SQLULEN row) const {
    double number = 0;
    SQLLEN length = 0;
    if (!odbcSucceeded(odbc.SetPos(statement, row, SQL_POSITION, SQL_LOCK_NO_CHANGE)) ||
        !odbcSucceeded(odbc.GetData(statement, column, SQL_C_DOUBLE, &number, sizeof number, &length)))
        return std::nullopt;
    if (std::isinf(number)) return number < 0 ? "-infinity" : "infinity";
    constexpr double lastYear = 9999;
    if (!(number > lastYear)) return std::nullopt;
    return std::to_string(static_cast<long>(number)) + "-?-?";
}

const PostgresDates::DaysBefore& PostgresDates::DaysBeforeIn(SQLUSMALLINT column) {
    auto [place, isNew] = daysBefore.try_emplace(column);
    DaysBefore& days = place->second;
    if (!isNew || odbcTypeName(odbc, statement, column) != "date") return days;
    const std::string table = odbcAttribute(odbc, statement, column, SQL_DESC_BASE_TABLE_NAME);
    if (table.empty()) return days;  // the day is computed
    const std::string owner = odbcAttribute(odbc, statement, column, SQL_DESC_SCHEMA_NAME);
    const std::string from = " FROM " + (owner.empty() ? "" : quotedName(owner) + '.') + quotedName(table);
    const std::string day = quotedName(odbcAttribute(odbc, statement, column, SQL_DESC_BASE_COLUMN_NAME));
    const std::string text = "left(CAST(" + day + " AS TEXT), " + std::to_string(someDay.size()) + ')';
    const std::string before = " WHERE " + day + " < '0001-01-01'";
    const std::string question = "SELECT " + text + ", CASE WHEN max(" + day +
                                 ") < '0001-01-01' THEN ' BC' ELSE ' BC?' END" + from + " WHERE " + day +
                                 " < '4715-01-01' AND EXISTS (SELECT *" + from + before +
                                 ") GROUP BY 1 HAVING min(" + day + ") < '0001-01-01'";
    SQLHSTMT asked = nullptr;
    if (!odbcSucceeded(odbc.AllocHandle(SQL_HANDLE_STMT, connection, &asked))) return days;
    if (odbcSucceeded(odbc.ExecDirect(asked, odbcText(question), SQL_NTS))) {
        while (odbcSucceeded(odbc.Fetch(asked))) {
            SQLLEN length = 0;
            std::string found, ending;
            if (odbcSucceeded(readOdbcText(odbc, asked, 1, found, length)) &&
                odbcSucceeded(readOdbcText(odbc, asked, 2, ending, length)))
                days[found] = ending;
        }
    }
    odbc.FreeHandle(SQL_HANDLE_STMT, asked);
    return days;
}

}  // namespace platform
