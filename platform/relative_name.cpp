/*
 * Tries the paths as written, then with symbolic links resolved, so that a folder reached through
 * a link still matches.
 */
#include "platform/relative_name.h"

#include <filesystem>

#include "platform/files.h"

std::string platform::nameFromFolder(const std::string& path, const std::string& folder) {
    const std::filesystem::path file = path;
    if (!file.is_absolute()) return path;
    // The file itself may be a symbolic link, which is kept.
    const std::filesystem::path real = std::filesystem::path(realPath(file.parent_path())) / file.filename();
    // A result is empty if the paths can't be related, and begins with ".." for a file outside the
    // folder.
    for (const auto& relative :
         {file.lexically_relative(absolutePath(folder)), real.lexically_relative(realPath(folder))})
        if (!relative.empty() && *relative.begin() != "..") return relative;
    return path;
}
