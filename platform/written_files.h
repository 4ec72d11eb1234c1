#pragma once

#include <string>

// Files that programs write under names that nobody has chosen. A mark on each tells that it is still as it
// was written, so that a user's own file of the same name isn't taken for it. It doesn't count when the file
// was changed or renamed, and is lost where a folder is copied, packed or cloned.
namespace platform {

bool isAsWritten(const std::string& path);
bool hasMark(const std::string& path);
void markAsWritten(const std::string& path);
bool markAsOther(const std::string& path);  // false: no mark can be kept

// Gives the file another name, which tells its place among earlier ones. Empty: it can't be renamed.
std::string moveAside(const std::string& path);

}  // namespace platform
