#pragma once

#include <string>

#include "reporting/databases/database_product.h"

namespace reporting {

// Replaces ODBC's functions for the year, quarter and month of a date, such as {fn YEAR(orders.order_date)},
// where the database doesn't know them.
std::string withOwnDateFunctions(const DatabaseProduct& product, const std::string& sql);

}  // namespace reporting
