/*
 * Turns file names into absolute paths with the folders that Set has stored. PathOf computes a
 * path without looking whether the file exists, while Find tries several places on the disk.
 */
#include "reporting/files/directories.h"

#include "platform/files.h"

namespace reporting {

std::string Directories::Path(Directory directory) const {
    auto known = paths.find(directory);
    if (known == paths.end()) known = paths.find(Directory::documents);
    return known == paths.end() ? "" : known->second;
}

void Directories::Set(Directory directory, const std::string& path) {
    std::string& folder = paths[directory];
    folder = platform::absolutePath(path.empty() ? "." : path);
    // The root folder "/" keeps its slash, or nothing would be left of it.
    if (folder.size() > 1 && folder.ends_with('/')) folder.pop_back();
}

std::string Directories::PathOf(std::string_view name, FileKind kind, Directory directory) const {
    std::string file = withExtension(name, kind);
    return platform::absolutePath(file.starts_with('/') ? file : Path(directory) + '/' + file);
}

std::string Directories::Find(std::string_view name, FileKind kind, Directory directory) const {
    std::string placed = PathOf(name, kind, directory);
    // The directory goes first, then the current folder, and last the name without an added
    // extension. Folders of that name are passed over.
    for (const std::string& path : {placed, withExtension(name, kind), std::string(name)}) {
        std::optional<platform::FileStatus> status = platform::fileStatus(path);
        if (status && !status->isFolder) return platform::absolutePath(path);
    }
    // Where nothing exists, the caller gets the expected place.
    return placed;
}

}  // namespace reporting
