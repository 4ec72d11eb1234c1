#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace platform {

// The name of a file in the engine's text, from which toUtf8 makes the same name again. Characters that code
// page 1252 lacks are escaped by others, in a form that upper and lower case don't change.
std::string nameFromUtf8(std::string_view name);

// The same with a "?" for each escaped character.
std::string readableName(std::string_view engineText);

// Neither cuts an escaped character in two.
std::string beginningOfName(std::string_view engineText, std::size_t mostCharacters);
std::string beginningInBytes(std::string_view engineText, std::size_t mostBytes);

// Takes escaped characters off a text that begins with them. Empty: it doesn't.
std::u32string takeSpelled(std::string_view& engineText);

}  // namespace platform
