#pragma once

#include <string>
#include <system_error>

#include "orx.h"

// What the compiler writes beside a source, under names that nobody has chosen. It replaces nothing but what
// it wrote before: a text of the user may have the same name.

// Whether the file of a module stays as it is, since it isn't this user's to change. Its path is in UTF-8.
bool isModuleKept(const std::string& path);
// Why it stays, when it isn't even a module; else empty.
std::string whyModuleIsKept(const std::string& path);
std::error_code writeModule(const std::string& path, const std::string& image);

// Writes the listing of a module, whose path is in the engine's text, beside it. Gives what prevented that,
// or nothing.
std::string writeListing(orxInstance* engine, const std::string& module);
