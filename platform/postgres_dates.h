#pragma once

#include <string>

#include "platform/odbc.h"

namespace platform {

bool isPostgres(const Odbc& odbc, SQLHDBC connection);

// The driver of PostgreSQL (psqlodbc 13) gives infinity and days before the year 1 or behind 9999 as other
// days. So where a statement gives columns of dates, this returns one with the same columns, in which the
// server writes them as texts. The server refuses that for EXECUTE, for FETCH, and where a SELECT follows
// changes in a WITH. The given handle has prepared the statement.
std::string withDatesAsTexts(const Odbc& odbc, SQLHSTMT prepared, const std::string& statement);

}  // namespace platform
