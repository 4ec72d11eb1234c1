#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace platform {

std::string_view beginningOf(std::string_view text, std::size_t mostCharacters);

// A message that `source`, such as a table, has a text with a character that code page 1252 lacks. Empty: it
// has none.
std::string lossInMacros(std::string_view text, std::string_view source);

// The text of another program in code page 1252. Throws a std::range_error with that message.
std::string textForMacros(std::string_view text, std::string_view source);

}  // namespace platform
