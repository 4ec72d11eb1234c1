#pragma once

#include <optional>
#include <string>

// Files that programs write under names that nobody has chosen. A mark on each tells that it is still as it
// was written, so that a user's own file of the same name isn't taken for it. Of copied, moved and changed
// files no mark counts.
namespace platform {

std::optional<bool> isAsWritten(const std::string& path);  // nothing: no marks are kept where it lies
void markAsWritten(const std::string& path);
void forgetWritten(const std::string& path);

// Gives the file another name, which tells its place among earlier ones. Empty: it can't be renamed.
std::string moveAside(const std::string& path);

}  // namespace platform
