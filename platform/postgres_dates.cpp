#include "platform/postgres_dates.h"

#include <array>
#include <cmath>

namespace platform {

static bool isPostgres(const Odbc& odbc, SQLHDBC connection) {
    std::array<char, 64> name{};
    SQLSMALLINT length = 0;
    SQLRETURN result = odbc.GetInfo(connection, SQL_DBMS_NAME, name.data(), name.size(), &length);
    return odbcSucceeded(result) && std::string_view(name.data()).starts_with("PostgreSQL");
}

std::optional<std::string> dateBeyondDriver(const Odbc& odbc, SQLHDBC connection, SQLHSTMT statement,
                                            SQLUSMALLINT column, SQLULEN row, std::string_view text) {
    bool isSuspect = text == "9999-12-31 23:59:59" || text == "9999-01-01 00:00:00 BC" ||
                     (text.size() == std::string_view("0000-00-00").size() && text.ends_with("-00-00"));
    if (!isSuspect || !isPostgres(odbc, connection)) return std::nullopt;
    // As a number, the driver reads the beginning of what the server wrote: infinity, or the year.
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

}  // namespace platform
