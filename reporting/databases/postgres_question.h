#pragma once

#include <string>

#include "reporting/databases/odbc_handle.h"

namespace reporting {

// PostgreSQL's driver sends several statements at once where it finds them in a text, and the first could end
// the transaction that keeps the others from writing. So a query reaches the server as a value, which
// PL/pgSQL takes for one query that gives rows, or refuses.

// Has the server read the query, and runs nothing.
void readByPostgres(const OdbcHandle& statement, const std::string& sql);

// The same, and the statement then has the columns of the query.
void describeByPostgres(const OdbcHandle& statement, const std::string& sql);

// Has it keep the query that was described, and returns the text that runs it.
std::string keptByPostgres(const OdbcHandle& statement, const std::string& sql);

}  // namespace reporting
