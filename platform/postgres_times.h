#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "platform/odbc.h"

// PostgreSQL's driver writes infinity, days before the year 1 or after 9999 and parts of a second as other
// times or as none. So the server itself is asked to write them.
namespace platform {

bool isPostgres(const Odbc& odbc, SQLHDBC connection);

// What tells the first of two hours apart, which a clock shows again as summer time ends.
enum class RepeatedHour : std::uint8_t { asOnTheClock, withZone };

// The query with texts in place of its dates and times; without any, it stays as it is. The statement has
// a result with the query's columns.
std::string withTimesAsTexts(const Odbc& odbc, SQLHSTMT described, const std::string& query,
                             RepeatedHour repeatedHour);

// The same for any text to any database. The statement isn't in use, and asks for the columns.
std::string withTimesOfPostgres(const Odbc& odbc, SQLHDBC connection, SQLHSTMT statement,
                                const std::string& sql);

// What can't be part of another query, as EXECUTE and FETCH, leaves "0000-00-00" or the last second of 9999
// for such a time. Nothing: the text is right. The rows are fetched one by one.
std::optional<std::string> timeBehindCalendar(const Odbc& odbc, SQLHDBC connection, SQLHSTMT running,
                                              SQLUSMALLINT column, std::string_view text);

}  // namespace platform
