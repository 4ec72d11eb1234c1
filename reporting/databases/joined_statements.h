#pragma once

#include <string>
#include <string_view>

namespace reporting {

// SQL Server needs nothing between statements: "SELECT 1 EXEC a" are two. The first word that can only belong
// to another statement than a query, and whose work no transaction takes back; empty: there is none.
std::string wordOfJoinedStatement(std::string_view sql);

}  // namespace reporting
