#pragma once

#include <string>
#include <string_view>

namespace reporting {

// The text of a style sheet, so that it can stand between the braces of a rule and speaks of nothing outside:
// what would end that rule, reach elements beside it or load a file is left out.
std::string containedStyle(std::string_view css);

}  // namespace reporting
