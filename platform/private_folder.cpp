/*
 * mkdtemp puts a unique ending in place of the X's and makes the folder in one step.
 */
#include "platform/private_folder.h"

#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <system_error>

namespace fs = std::filesystem;

platform::PrivateFolder::PrivateFolder() : path(fs::temp_directory_path() / "orx-XXXXXX") {
    if (!mkdtemp(path.data())) throw std::system_error(errno, std::generic_category(), path);
}

platform::PrivateFolder::~PrivateFolder() {
    // Destructors must not throw, so a failed removal goes unreported.
    std::error_code ignored;
    fs::remove_all(path, ignored);
}
