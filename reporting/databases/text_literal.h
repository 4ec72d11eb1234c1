#pragma once

#include <string>
#include <string_view>

#include "reporting/databases/database_product.h"

namespace reporting {

// A text as a literal in SQL. It means the same whether or not the server is set to treat "\" as an escape.
std::string textLiteral(std::string_view text, const DatabaseProduct& product);

}  // namespace reporting
