#pragma once

#include <string>
#include <string_view>

namespace platform {

// A UTF-8 text in lower or upper case, one character for one, whatever the locale of the process.
std::string toLowerUnicode(std::string_view text);
std::string toUpperUnicode(std::string_view text);

}  // namespace platform
