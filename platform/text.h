#pragma once

#include <cstddef>
#include <string>
#include <string_view>

// The engine's texts are in code page 1252, those of files and terminals in UTF-8.

namespace platform {

std::string toUtf8(std::string_view engineText);

// Whether code page 1252 has all characters of the text.
bool fitsEngine(std::string_view text);
// The first one that it lacks; 0 for none.
char32_t firstForeignCharacter(std::string_view text);
// Puts a question mark for each character that code page 1252 lacks.
std::string fromUtf8(std::string_view text);
// The same in place, as no character gets longer. Returns the new length.
std::size_t fromUtf8(char* text, std::size_t length);
std::string fromUtf16(std::u16string_view text);

bool isUtf8(std::string_view text);
// A text of another program without its byte order mark. What isn't valid UTF-8 is read in code page 1252.
std::string repairedUtf8(std::string_view text);

// An untrusted name as a part of a line: without line ends and repeated blanks, and cut after so many
// characters.
std::string onOneLine(std::string_view name, std::size_t mostLetters);

// The encoding of a macro's file. A file with a byte order mark, or valid UTF-8 with more than ASCII, is read
// as UTF-8, and all others in code page 1252.
enum class TextEncoding { codePage1252, utf8, markedUtf8 };
inline constexpr std::string_view utf8Mark = "\xef\xbb\xbf";

TextEncoding encodingOf(std::string_view fileText);
std::string engineTextOf(std::string_view fileText);
std::string fileTextOf(std::string_view engineText, TextEncoding encoding);
// Whether the file is in UTF-16 with a byte order mark, and the same file in UTF-8.
bool isMarkedUtf16(std::string_view fileText);
std::string utf8FileOf(std::string_view utf16File);
// The file of a macro that is generated: in code page 1252 if that has all characters.
std::string macroFileOf(std::string_view text);

}  // namespace platform
