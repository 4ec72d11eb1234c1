#pragma once

#include <sys/stat.h>

#include <string>
#include <system_error>

namespace platform {

// Opens a new file to those who may open the old one, and to nobody else. The new one belongs to the same
// user and group where the system allows that.
std::error_code takePermissions(int newFile, const std::string& oldPath, const struct stat& old);

}  // namespace platform
