#pragma once

#include <string>
#include <string_view>

#include "orx.h"

// Compiled modules and listings beside their sources. They replace only files that begin as modules and
// listings do, and symbolic links. Paths are in UTF-8. The results are messages why a file wasn't replaced,
// or empty.

bool isCompiledMacro(std::string_view contents);

// A file that can't be written is ignored, as macros run from memory.
std::string writeModule(const std::string& path, const std::string& image);

// `module` is a path in the engine's text.
std::string writeListing(orxInstance* engine, const std::string& module);
