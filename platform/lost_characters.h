#pragma once

#include <cstddef>
#include <string>
#include <string_view>

// Where there is no place for all characters of a text in UTF-8.

namespace platform {

std::string_view beginningOf(std::string_view text, std::size_t mostCharacters);

// What errors say that `source` has, of whose text macros would get "?" for some characters. Empty: they get it
// whole.
std::string lossInMacros(std::string_view text, std::string_view source);

// The text of another program, for macros. Throws a std::range_error when they lack some of its characters.
std::string textForMacros(std::string_view text, std::string_view source);

}  // namespace platform
