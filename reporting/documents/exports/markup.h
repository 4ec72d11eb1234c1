#pragma once

#include <string>
#include <string_view>

namespace reporting {

// The text as HTML and XML show it, without the characters that XML can't have.
std::string escapedMarkup(std::string_view text);

}  // namespace reporting
