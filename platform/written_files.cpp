#include "platform/written_files.h"

#include <sys/xattr.h>

#include <array>
#include <cerrno>
#include <system_error>

#include "platform/checksum.h"
#include "platform/files.h"

static constexpr const char* attribute = "user.orx.written";

static std::string markOf(const std::string& path) {
    std::string name = platform::realPath(path);
    name.erase(0, name.rfind('/') + 1);  // its folder may be moved
    const std::string contents = platform::readWholeFile(path).value_or("");
    const std::uint32_t crc = platform::crc32(0, name.data(), name.size());
    // Of a log that is too large to be read, the size alone tells changes.
    const std::uint64_t size = platform::fileStatus(path).value_or(platform::FileStatus()).size;
    return std::to_string(platform::crc32(crc, contents.data(), contents.size())) + ' ' +
           std::to_string(size);
}

std::optional<bool> platform::isAsWritten(const std::string& path) {
    std::array<char, 64> mark{};
    const ssize_t size = getxattr(path.c_str(), attribute, mark.data(), mark.size());
    if (size < 0 && errno == ENOTSUP) return {};
    return size > 0 && std::string(mark.data(), static_cast<std::size_t>(size)) == markOf(path);
}

bool platform::hasMark(const std::string& path) {
    return getxattr(path.c_str(), attribute, nullptr, 0) >= 0;
}

void platform::markAsWritten(const std::string& path) {
    const std::string mark = markOf(path);
    setxattr(path.c_str(), attribute, mark.data(), mark.size(), 0);
}

bool platform::markAsOther(const std::string& path) {
    const bool isMarked = getxattr(path.c_str(), attribute, nullptr, 0) == 0;
    return isMarked || setxattr(path.c_str(), attribute, "", 0, 0) == 0 || errno != ENOTSUP;
}

std::string platform::moveAside(const std::string& path) {
    std::errc error = std::errc::file_exists;
    std::string place;
    for (int number = 1; error == std::errc::file_exists; number++) {
        place = path + '.' + std::to_string(number);
        error = renameFile(path, place);
    }
    return error == std::errc() ? place : "";
}
