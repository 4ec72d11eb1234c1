#pragma once

#include <string_view>

namespace reporting {

// Whether every database reads the text as a single statement. They differ in how comments, "\" and "$"
// affect the end of a literal. So a ";" may only stand at the end of the text, or in quotes with none of
// these before it.
bool isSingleStatement(std::string_view sql);

}  // namespace reporting
