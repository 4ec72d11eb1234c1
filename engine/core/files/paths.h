#pragma once

#include <optional>
#include <string>
#include <string_view>

// Macros and hosts name files in the engine's text, with "/" or "\" between folders, with "C:" or without for
// the root, and in any letter case.

constexpr bool orxIsSeparator(char character) {
    return character == '/' || character == '\\';
}

// The native path, in UTF-8. What exists is found as written or else in any letter case. Nothing for a drive
// other than C:, which has no files.
std::optional<std::string> orxNativePath(std::string_view name);

// The same in the engine's text, from the root on.
std::string orxFullPath(std::string_view name);
