#pragma once

#include <string>
#include <string_view>

#include "reporting/databases/database_product.h"

namespace reporting {

// A text as SQL has it. Whatever a server is set to make of a "\", this means the same.
std::string textLiteral(std::string_view text, const DatabaseProduct& product);

}  // namespace reporting
