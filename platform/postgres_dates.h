#pragma once

#include <string>

#include "platform/odbc.h"

namespace platform {

bool isPostgres(const Odbc& odbc, SQLHDBC connection);

// The driver of PostgreSQL (psqlodbc 13) gives infinity and days before the year 1 or behind 9999 as other
// days. So where a query has columns of dates, this gives one with the same columns, in which the server
// writes them as texts. The statement has prepared the query.
std::string withDatesAsTexts(const Odbc& odbc, SQLHSTMT prepared, const std::string& query);

}  // namespace platform
