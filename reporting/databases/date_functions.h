#pragma once

#include <string>

#include "reporting/databases/database_product.h"

namespace reporting {

// The text with the database's own functions for the year, quarter and month of a date where it has those of
// ODBC, such as {fn YEAR(orders.order_date)}, and the database doesn't know them.
std::string withOwnDateFunctions(const DatabaseProduct& product, const std::string& sql);

}  // namespace reporting
