#pragma once

#include <string>
#include <string_view>

#include "core/orx.h"

// Names of files as arguments of built-in routines. Errors are raised.

inline constexpr std::string_view wildcards = "?*";

// Error 53 with the name in its text.
[[noreturn]] void raiseNotFound(orxContext& context, std::string_view name);

// The native path. Raises 64 for an invalid name, and 68 for a missing drive.
std::string checkedPath(std::string_view name);

// Whether the name of a folder's entry, as macros get it, leads to that file again.
bool canBeNamed(const std::string& nativeName);

// The native path of one file. Wildcards raise 64, except question marks in folders, which stand for
// characters that code page 1252 lacks.
std::string plainPath(std::string_view name);
// The same, but an empty name raises 53.
std::string singleFilePath(orxContext& context, std::string_view name);
