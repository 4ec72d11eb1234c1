#include "reporting/databases/sqlite_file.h"

#include <fstream>

namespace reporting {

bool isSqliteFile(const std::string& path) {
    constexpr std::string_view beginning = "SQLite format 3";
    std::string read(beginning.size(), '\0');
    std::ifstream file(path, std::ios::binary);
    file.read(read.data(), std::streamsize(read.size()));
    return file.gcount() == 0 || read == beginning;
}

}  // namespace reporting
