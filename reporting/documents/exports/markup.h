#pragma once

#include <string>
#include <string_view>

namespace reporting {

// The text with character references for HTML and XML, without the characters that XML forbids.
std::string escapedMarkup(std::string_view text);

}  // namespace reporting
