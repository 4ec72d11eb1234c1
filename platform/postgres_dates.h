#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/odbc.h"

namespace platform {

// PostgreSQL's driver writes infinity, and days after the year 9999, as other dates or as none. What the
// value is then, such as "infinity", or "12024-?-?" as the driver loses the day. Nothing: the text is right.
// The row is counted from 1 within those that were fetched together.
std::optional<std::string> dateBeyondDriver(const Odbc& odbc, SQLHDBC connection, SQLHSTMT statement,
                                            SQLUSMALLINT column, SQLULEN row, std::string_view text);

}  // namespace platform
