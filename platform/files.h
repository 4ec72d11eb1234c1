#pragma once

#include <cstddef>
#include <cstdint>
#include <ctime>
#include <optional>
#include <string>
#include <system_error>
#include <vector>

// Files and folders by their native paths, in UTF-8.
namespace platform {

struct FileStatus {
    bool isFolder = false;
    bool isReadOnly = false;  // its owner may not write it
    std::uint64_t size = 0;
    std::time_t modified = 0;
};

std::optional<FileStatus> fileStatus(const std::string& path);  // nothing: there is no such file
bool isPipe(const std::string& path);                           // a FIFO
// Whether the file belongs to another user, other than root, and lies in a folder that all may write to.
bool isLaidByStranger(const std::string& path);
std::vector<std::string> namesIn(const std::string& folder);
std::string absolutePath(const std::string& path);  // without "..", or as it is when no folder is current
// The path as a URI with parameters such as "mode=ro", for SQLite.
std::string fileAddress(const std::string& path, const std::string& parameters);
// The absolute path without symbolic links, also of a file that doesn't exist yet.
std::string realPath(const std::string& path);

// The limit for files that are read whole. Those of macros, settings and modules are far smaller, and a
// larger one could take all memory.
inline constexpr std::size_t largestWholeFile = std::size_t{64} << 20;
// Nothing: it can't be read, or is larger than that.
std::optional<std::string> readWholeFile(const std::string& path);
// The same, but a missing file is an empty text. Nothing: the file exists and can't be read, so that it must
// not be replaced.
std::optional<std::string> readFileIfAny(const std::string& path);

// Fails when the new name exists. The result is std::errc{} for success, and not_a_directory when a folder in
// one of the paths is missing.
std::errc renameFile(const std::string& from, const std::string& to);

enum class FileAccess { read, write, readWrite };
enum class FileOrigin { start, current, end };

// Whether this process may write an existing file. Root can't write read-only files here, either.
bool isWritable(const std::string& path);

// They return a file descriptor, or -1. Only regular files can be opened, and devices for writing: pipes
// would block. Root can't write read-only files here, either.
int openFile(const std::string& path, FileAccess access);
int createFile(const std::string& path, bool readOnly);  // or empties the one that exists
bool closeFile(int file);

// Each gives -1 when it failed. Fewer bytes than asked for are read only at the end of the file.
std::int64_t seekFile(int file, std::int64_t offset, FileOrigin origin);
std::int64_t readFile(int file, void* buffer, std::size_t count);
std::int64_t writeFile(int file, const void* bytes, std::size_t count);

}  // namespace platform
