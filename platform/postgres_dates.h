#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "platform/odbc.h"

namespace platform {

// PostgreSQL's driver writes infinity, and days before the year 1 or after 9999, as other dates or as none.
class PostgresDates {
public:
    PostgresDates(const Odbc& usedOdbc, SQLHDBC usedConnection, SQLHSTMT runningStatement)
        : odbc(usedOdbc), connection(usedConnection), statement(runningStatement) {}

    // What the value is then: "infinity", "0044-03-15 BC", or "12024-?-?" as the driver loses the day.
    // Nothing: the text is right. The row is counted from 1 within those that were fetched together.
    std::optional<std::string> BeyondDriver(SQLUSMALLINT column, SQLULEN row, std::string_view text);

private:
    // Each with " BC", or with " BC?" where its table has both that day and the one after the year 1.
    using DaysBefore = std::map<std::string, std::string, std::less<>>;

    bool IsPostgres() const;
    std::optional<std::string> LateDate(SQLUSMALLINT column, SQLULEN row) const;
    const DaysBefore& DaysBeforeIn(SQLUSMALLINT column);

    const Odbc& odbc;
    const SQLHDBC connection;
    const SQLHSTMT statement;
    std::map<SQLUSMALLINT, DaysBefore> daysBefore;  // of the columns with early days
};

}  // namespace platform
