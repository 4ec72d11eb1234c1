/*
 * Takes a file's inode, size and modification time from one stat call, and turns them into a line
 * of three numbers and back.
 */
#include "platform/file_version.h"

#include <sys/stat.h>

#include <sstream>

platform::FileVersion::FileVersion(const std::string& path) {
    struct stat found {};
    // A file that can't be examined keeps the zeros, and so equals a default version.
    if (stat(path.c_str(), &found) != 0) return;
    number = found.st_ino;
    size = static_cast<std::uint64_t>(found.st_size);
    modified = std::int64_t{found.st_mtim.tv_sec} * 1'000'000'000 + found.st_mtim.tv_nsec;
}

platform::FileVersion platform::FileVersion::FromText(const std::string& text) {
    FileVersion version;
    std::istringstream(text) >> version.number >> version.size >> version.modified;
    return version;
}

std::string platform::FileVersion::Text() const {
    return std::to_string(number) + ' ' + std::to_string(size) + ' ' + std::to_string(modified);
}
