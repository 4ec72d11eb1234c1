#pragma once

#include <string>
#include <string_view>

namespace reporting {

// The text as HTML and XML show it. Control characters, which XML can't have, are left out.
std::string escapedMarkup(std::string_view text);

}  // namespace reporting
