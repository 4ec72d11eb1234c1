#pragma once

#include <filesystem>
#include <optional>
#include <string>

namespace reporting {

// Whether the file holds a database of SQLite. An empty file is one without tables. One that can't be read
// counts too: its driver tells why.
bool isSqliteFile(const std::string& path);

// When the file was written last, if nobody has it open and SQLite would make others beside it to read it, as
// for each database with a write-ahead log. Where this user may not write the database, its owner couldn't
// write these, and so not the database any more. Nothing: it is read as usual.
std::optional<std::filesystem::file_time_type> restingSince(const std::string& path);

}  // namespace reporting
