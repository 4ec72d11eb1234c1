#pragma once

#include <string>

#include "platform/engine_paths.h"

// Parts of the paths of macros, with either separator.

using platform::folderOf;
bool hasExtension(const std::string& path);
// Whether a name that was typed for a file says of which kind that is. "v1.2" has only a number.
bool namesKind(const std::string& path);
// The text with another extension, or with one when it had none.
std::string replaceExtension(const std::string& path, const std::string& extension);
bool isModuleName(const std::string& path);  // that of a compiled macro
std::string fileNameOf(const std::string& path);
