#pragma once

#include <string>
#include <string_view>

#include "orx.h"

// What the compiler writes beside a source, under names that nobody has chosen. So it replaces nothing but
// files that begin as its own do. Paths are in UTF-8; the results tell why a file stays, and are empty
// otherwise.

bool isCompiledMacro(std::string_view contents);  // of a file

// Macros run from memory, also where there is no room for this file or no right to write it.
std::string writeModule(const std::string& path, const std::string& image);

// Writes the listing of a module, whose path is in the engine's text, beside it.
std::string writeListing(orxInstance* engine, const std::string& module);
