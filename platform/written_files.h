#pragma once

#include <optional>
#include <string>

// Files that programs write under names that nobody has chosen. A mark on each tells that it is still as it
// was written, so that a user's own file of the same name isn't taken for it. It doesn't count when the file
// was changed or renamed, and is lost where a folder is copied, packed or cloned.
namespace platform {

std::optional<bool> isAsWritten(const std::string& path);  // nothing: no marks are kept where it lies
bool hasMark(const std::string& path);
void markAsWritten(const std::string& path);
bool markAsOther(const std::string& path);  // false: no marks are kept where it lies

// Gives the file another name, which tells its place among earlier ones. Empty: it can't be renamed.
std::string moveAside(const std::string& path);

}  // namespace platform
