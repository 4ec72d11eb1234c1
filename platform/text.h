#pragma once

#include <cstddef>
#include <string>
#include <string_view>

// The engine's texts are in code page 1252, those of files and terminals in UTF-8.

namespace platform {

std::string toUtf8(std::string_view engineText);

// Whether code page 1252 has all characters of the text.
bool fitsEngine(std::string_view text);
// Puts a question mark for each character that code page 1252 lacks.
std::string fromUtf8(std::string_view text);
// The same in place, as no character gets longer. Returns the new length.
std::size_t fromUtf8(char* text, std::size_t length);
std::string fromUtf16(std::u16string_view text);

}  // namespace platform
