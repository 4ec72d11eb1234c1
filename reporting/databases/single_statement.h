#pragma once

#include <string_view>

namespace reporting {

// Whether every database takes the text for one statement, which may end with ";". They differ in how they
// read texts, names and comments, so a ";" in one of these may begin the next statement elsewhere.
bool isSingleStatement(std::string_view sql);

}  // namespace reporting
