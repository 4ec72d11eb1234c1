#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "reporting/files/directories.h"
#include "reporting/files/universe_file.h"

namespace reporting {

// Opens universes by name, from the document's folder, the current folder, the universes folder or the folder
// of scripts, in this order. A universe stays open until its file or that of a linked universe changes.
class Universes {
public:
    explicit Universes(const Directories& suiteDirectories) : directories(suiteDirectories) {}

    // Returns the file of exactly this name, or else all files that differ from it in letter case alone, or
    // else all files whose universe has this name. A document that was never saved has no folder.
    std::vector<std::string> Find(const std::string& name, const std::string& documentFolder = "");
    std::vector<std::string> NamesFor(const std::string& documentFolder);  // all names that Find knows
    // Opens a universe by its file name. Throws a FileError when it is missing or can't be opened, or when
    // several files differ from the name in letter case alone.
    std::shared_ptr<const UniverseFile> Open(const std::string& name, const std::string& documentFolder = "");

    // The error message for a missing universe, with the folders that were searched.
    std::string TextOfMissing(const std::string& name, const std::string& documentFolder) const;

private:
    std::vector<std::string> FoldersFor(const std::string& documentFolder) const;
    std::vector<std::string> FindIn(const std::string& folder, const std::string& name);
    std::shared_ptr<const UniverseFile> OpenIn(const std::string& folder, const std::string& name);

    const Directories& directories;
    std::map<std::string, std::shared_ptr<const UniverseFile>> open;  // by path
};

}  // namespace reporting
