/*
 * Reads the first 20 bytes of a file and judges from them alone, without asking SQLite.
 */
#include "reporting/databases/sqlite_file.h"

#include <algorithm>

#include "platform/files.h"

namespace reporting {

constexpr std::size_t versionOffset = 19;  // offset of the file format's version in the header

static std::string headerOf(const std::string& path) {
    std::string read(versionOffset + 1, '\0');
    const int file = platform::openFile(path, platform::FileAccess::read);
    const std::int64_t length = file < 0 ? 0 : platform::readFile(file, read.data(), read.size());
    if (file >= 0) platform::closeFile(file);
    // A file that is empty, can't be opened or fails to be read gives an empty header, which
    // isSqliteFile accepts.
    read.resize(static_cast<std::size_t>(std::max<std::int64_t>(length, 0)));
    return read;
}

bool isSqliteFile(const std::string& path) {
    const std::string header = headerOf(path);
    return header.empty() || header.starts_with("SQLite format 3");
}

bool hasWriteAheadLog(const std::string& path) {
    constexpr char withLog = 2;
    const std::string header = headerOf(path);
    // An empty or short header can pass isSqliteFile, so its size is checked before byte 19 is
    // read.
    return isSqliteFile(path) && header.size() > versionOffset && header[versionOffset] == withLog;
}

}  // namespace reporting
