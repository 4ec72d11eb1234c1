#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <string_view>
#include <system_error>

#include "orx.h"

// What the compiler writes beside a source, under names that nobody has chosen. It replaces nothing but what
// it wrote before: a text of the user may have the same name. A compiled macro or a listing of somebody else
// gets another name, which `Teller` hears.
using Teller = std::function<void(const std::string& message)>;

bool isCompiledMacro(std::string_view contents);  // of a file

// Whether the file of a module stays as it is, since it isn't this user's to change. Its path is in UTF-8.
bool isModuleKept(const std::string& path);
// `lastChange` is that of the texts that it was compiled from.
std::error_code writeModule(const std::string& path, const std::string& image,
                            std::filesystem::file_time_type lastChange, const Teller& tell);

// Writes the listing of a module, whose path is in the engine's text, beside it. Gives what prevented that,
// or nothing.
std::string writeListing(orxInstance* engine, const std::string& module, const Teller& tell);

// For a source that is new: what lies beside its place was made from another one, and may be all that is left
// of it. In UTF-8. Where no mark can tell that later, it gets its other name now.
void disownCompiledFiles(const std::string& source, const Teller& tell);
