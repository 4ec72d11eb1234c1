#pragma once

#include <string>
#include <string_view>

#include "core/orx.h"

// What the routines that take a file's name share. Errors are raised.

inline constexpr std::string_view orxWildcards = "?*";

// 53 with the name in its text.
[[noreturn]] void orxRaiseNotFound(orxContext& context, std::string_view name);

// Refuses a name that can't be one with 64, and a drive that isn't there with 68. The native path.
std::string orxCheckedPath(std::string_view name);

// The same for the name of one file: no name is 53, and wildcards are 64.
std::string orxSingleFilePath(orxContext& context, std::string_view name);
