#pragma once

#include <string>

#include "platform/engine_paths.h"

// Parts of the paths of macros, with either separator.

using platform::folderOf;
bool hasExtension(const std::string& path);
// Whether the name has an extension of letters and digits that begins with a letter, unlike "v1.2".
bool namesKind(const std::string& path);
// Replaces the extension, or adds it to a name without one.
std::string replaceExtension(const std::string& path, const std::string& extension);
bool isModuleName(const std::string& path);  // that of a compiled macro
std::string fileNameOf(const std::string& path);
