#pragma once

#include <string_view>

namespace reporting {

// Whether every database takes the text for one statement. They differ in where comments, "\" and "$" let a
// text end. So a ";" may only stand at the end, or in quotation marks before which there is none of these.
bool isSingleStatement(std::string_view sql);

}  // namespace reporting
