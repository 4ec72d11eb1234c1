#pragma once

#include <string_view>

#include "core/orx.h"

// Enters the built-in routines among the registered names. Forms of one name follow each other by id, the
// highest first.
void registerBuiltins(orxInstance& instance);

// The table's spelling of a built-in name, which is found in any letter case; empty for other names.
std::string_view builtinSpelling(std::string_view name);
