#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace reporting {

// The text as HTML and XML show it, without the characters that XML can't have.
std::string escapedMarkup(std::string_view text);

// How many bytes the first character has if XML can't have it: most control characters, U+FFFE and U+FFFF.
// Otherwise 0.
std::size_t unfitForXml(std::string_view text);

}  // namespace reporting
