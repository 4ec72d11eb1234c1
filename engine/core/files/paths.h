#pragma once

#include "platform/engine_paths.h"

using platform::folderOf;
using platform::hasDrive;
using platform::isAbsolute;
using platform::isSeparator;
using platform::nativePath;

// The native path in the engine's text, from the root on.
std::string fullPath(std::string_view name);
