#pragma once

#include <map>
#include <string>
#include <string_view>

#include "reporting/files/file_kinds.h"

namespace reporting {

// The folders of the suite, with the numbers that agents and scripts use.
enum class Directory : int {
    installation = 22,
    universes = 26,
    documents = 27,
    templates = 30,
    scripts = 31
};

class Directories {
public:
    // Without a "/" at its end. A folder that wasn't set is that of the documents; empty: neither was set.
    std::string Path(Directory directory) const;
    void Set(Directory directory, const std::string& path);  // relative to the current folder

    // The path of a file by its name, which may be a path relative to the directory, and its kind.
    std::string PathOf(std::string_view name, FileKind kind, Directory directory) const;
    // The same for an existing file, which is also looked for in the current folder.
    std::string Find(std::string_view name, FileKind kind, Directory directory) const;

private:
    std::map<Directory, std::string> paths;
};

}  // namespace reporting
