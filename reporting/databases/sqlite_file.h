#pragma once

#include <string>

namespace reporting {

// Whether the file holds a database of SQLite. An empty file is one without tables. One that can't be read
// counts too: its driver tells why.
bool isSqliteFile(const std::string& path);

bool hasWriteAheadLog(const std::string& path);  // for which SQLite makes files beside it, also to read it

}  // namespace reporting
