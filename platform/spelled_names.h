#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace platform {

// The engine's text for the name of a file, from which toUtf8 gets the same name back. Characters that code
// page 1252 lacks are spelled in others, and stay so in upper and lower case.
std::string nameFromUtf8(std::string_view name);

// The same with a "?" for each spelled character.
std::string readableName(std::string_view engineText);

// Neither cuts a spelled character in two. Characters count for people, bytes for buffers.
std::string beginningOfName(std::string_view engineText, std::size_t mostCharacters);
std::string beginningInBytes(std::string_view engineText, std::size_t mostBytes);

// Takes spelled characters off a text that begins with them. Empty: it doesn't.
std::u32string takeSpelled(std::string_view& engineText);

}  // namespace platform
