#pragma once

#include <string>
#include <string_view>

namespace reporting {

// A style sheet that can be nested in a rule of another one. What would end that rule, select elements
// outside of it or load a file is left out.
std::string containedStyle(std::string_view css);

}  // namespace reporting
