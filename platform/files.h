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
bool isPipe(const std::string& path);                           // one with a name
// Whether another user, but for root, has put this file into a folder where everybody may write.
bool isLaidByStranger(const std::string& path);
std::vector<std::string> namesIn(const std::string& folder);
std::string absolutePath(const std::string& path);  // without "..", or as it is when no folder is current
// The path as an address with parameters such as "mode=ro", which SQLite takes.
std::string fileAddress(const std::string& path, const std::string& parameters);
// Two ways to one file give the same, also through symbolic links, as far as this user may look into folders.
std::string realPath(const std::string& path);

// Texts of users, settings and modules are far smaller. A file that somebody else has made could take the
// whole memory, and needs no room on the disk for that.
inline constexpr std::size_t largestWholeFile = std::size_t{64} << 20;
// Nothing: it can't be read, or is larger than that.
std::optional<std::string> readWholeFile(const std::string& path);
// The same of a file that may be missing, and is empty then. Nothing: what it holds would be lost if it were
// written anew now.
std::optional<std::string> readFileIfAny(const std::string& path);

// Whether more bytes in a row than these were never written. They take no room on the disk, so that a small
// archive can hold a file that seems to have no end.
bool hasGapOver(const std::string& path, std::int64_t byteCount);

// Never replaces a file. std::errc{} is success; not_a_directory says that a folder in one of the paths is
// missing.
std::errc renameFile(const std::string& from, const std::string& to);

enum class FileAccess { read, write, readWrite };
enum class FileOrigin { start, current, end };

// Whether this process may write a file that exists. A read-only file can't be written, by root neither.
bool isWritable(const std::string& path);

// Handles; -1 is none. Only files can be opened, and devices to write to them: nothing that has to be waited
// for. A read-only file can't be written, by root neither.
int openFile(const std::string& path, FileAccess access);
int createFile(const std::string& path, bool readOnly);  // or empties the one that exists
bool closeFile(int file);

// Each gives -1 when it failed. Fewer bytes than asked for are read only at the end of the file.
std::int64_t seekFile(int file, std::int64_t offset, FileOrigin origin);
std::int64_t readFile(int file, void* buffer, std::size_t count);
std::int64_t writeFile(int file, const void* bytes, std::size_t count);

}  // namespace platform
