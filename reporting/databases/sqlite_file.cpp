#include "reporting/databases/sqlite_file.h"

#include "platform/files.h"

namespace reporting {

bool isSqliteFile(const std::string& path) {
    constexpr std::string_view beginning = "SQLite format 3";
    std::string read(beginning.size(), '\0');
    int file = platform::openFile(path, platform::FileAccess::read);
    std::int64_t count = file < 0 ? 0 : platform::readFile(file, read.data(), read.size());
    if (file >= 0) platform::closeFile(file);
    return count <= 0 || read == beginning;
}

}  // namespace reporting
