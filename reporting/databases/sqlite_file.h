#pragma once

#include <string>

namespace reporting {

// Whether the file is a database of SQLite. An empty file is one without tables. An unreadable file counts
// too, as the driver tells why it can't be read.
bool isSqliteFile(const std::string& path);

bool hasWriteAheadLog(
    const std::string& path);  // SQLite creates files beside such a database, even to read it

}  // namespace reporting
