#pragma once

#include <string>
#include <string_view>

#include "core/orx.h"

// What the routines that take a file's name share. Errors are raised.

inline constexpr std::string_view wildcards = "?*";

// 53 with the name in its text.
[[noreturn]] void raiseNotFound(orxContext& context, std::string_view name);

// Refuses a name that can't be one with 64, and a drive that isn't there with 68. The native path.
std::string checkedPath(std::string_view name);

// Whether macros can open a file by the name that its folder lists, and mean that file alone.
bool canBeNamed(const std::string& nativeName);

// The same for the name of one file, which has no wildcards: they are 64 too, except for the question marks
// of a folder whose name macros lack characters of.
std::string plainPath(std::string_view name);
// Here no name at all is 53.
std::string singleFilePath(orxContext& context, std::string_view name);
