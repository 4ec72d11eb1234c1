#include "reporting/databases/sqlite_file.h"

#include <algorithm>
#include <string_view>
#include <system_error>

#include "platform/files.h"

namespace reporting {

static constexpr std::string_view beginning = "SQLite format 3";

static std::string firstBytes(const std::string& path, std::size_t count) {
    std::string read(count, '\0');
    int file = platform::openFile(path, platform::FileAccess::read);
    std::int64_t done = file < 0 ? 0 : platform::readFile(file, read.data(), count);
    if (file >= 0) platform::closeFile(file);
    read.resize(static_cast<std::size_t>(std::max<std::int64_t>(done, 0)));
    return read;
}

bool isSqliteFile(const std::string& path) {
    std::string read = firstBytes(path, beginning.size());
    return read.empty() || read == beginning;
}

std::optional<std::filesystem::file_time_type> restingSince(const std::string& path) {
    constexpr std::size_t versionPlace = 19;
    constexpr char withLog = 2;
    std::string read = firstBytes(path, versionPlace + 1);
    bool hasLog = read.starts_with(beginning) && read.size() > versionPlace && read[versionPlace] == withLog;
    if (!hasLog || platform::isWritable(path) || platform::fileStatus(platform::realPath(path) + "-wal"))
        return {};
    std::error_code unknown;
    return std::filesystem::last_write_time(path, unknown);
}

}  // namespace reporting
