#pragma once

#include <map>
#include <string>
#include <string_view>

#include "reporting/files/file_kinds.h"

namespace reporting {

// The folders of the suite, by the numbers that agents and scripts use.
enum class Directory : int {
    installation = 22,
    universes = 26,
    documents = 27,
    templates = 30,
    scripts = 31
};

class Directories {
public:
    // Without a separator at its end. Empty: there is none. A folder that was never set is the one of the
    // documents.
    std::string Path(Directory directory) const;
    void Set(Directory directory, const std::string& path);  // relative ones count from the current folder

    // The path of a file by name and kind. The name may have folders, which count from the directory on.
    std::string PathOf(std::string_view name, FileKind kind, Directory directory) const;
    // The same of a file to read, which may also lie where the program was started.
    std::string Find(std::string_view name, FileKind kind, Directory directory) const;

private:
    std::map<Directory, std::string> paths;
};

}  // namespace reporting
