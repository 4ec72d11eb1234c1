#include "reporting/files/directories.h"

#include "platform/files.h"

namespace reporting {

std::string Directories::Path(Directory directory) const {
    auto known = paths.find(directory);
    if (known == paths.end()) known = paths.find(Directory::documents);
    return known == paths.end() ? "" : known->second;
}

void Directories::Set(Directory directory, const std::string& path) {
    paths[directory] = platform::absolutePath(path.empty() ? "." : path);
}

std::string Directories::PathOf(std::string_view name, FileKind kind, Directory directory) const {
    std::string file = withExtension(name, kind);
    if (file.find('/') != file.npos) return platform::absolutePath(file);
    return platform::absolutePath(Path(directory) + '/' + file);
}

}  // namespace reporting
