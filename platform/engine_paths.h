#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/character_kinds.h"

namespace platform {

// Names of files as macros and hosts write them: in the engine's text, with "/" or "\" between folders, with
// or without "C:" for the root, and in any letter case.

constexpr bool isSeparator(char character) {
    return character == '/' || character == '\\';
}

// Whether the name begins with a drive, such as "C:".
constexpr bool hasDrive(std::string_view name) {
    return name.size() > 1 && name[1] == ':' && isLetter(name[0]);
}

constexpr bool isAbsolute(std::string_view name) {
    return hasDrive(name) || (!name.empty() && isSeparator(name[0]));
}

// Where the name begins behind the folder or the drive.
constexpr std::size_t startOfFileName(std::string_view name) {
    const std::size_t start = name.find_last_of("/\\") + 1;  // 0 without a separator
    return start == 0 && hasDrive(name) ? 2 : start;
}

// With its last separator; empty for a bare name.
inline std::string folderOf(std::string_view name) {
    return std::string(name.substr(0, name.find_last_of("/\\") + 1));
}

// The native path, in UTF-8. What exists is found as written or else in any letter case. Nothing for a drive
// other than C:, which has no files, and for a name with a zero character within it.
std::optional<std::string> nativePath(std::string_view name);

}  // namespace platform
