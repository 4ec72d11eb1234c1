#pragma once

#include <sys/stat.h>

#include <string>
#include <system_error>

namespace platform {

// Gives a new file the permissions of the old one, with its access control list, and the same owner and group
// where the system allows that.
std::error_code takePermissions(int newFile, const std::string& oldPath, const struct stat& old);

}  // namespace platform
