#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "reporting/files/directories.h"
#include "reporting/files/universe_file.h"

namespace reporting {

// The universes that documents and scripts ask for by name. The one beside the document answers, then one
// where the program was started, then one of the universes folder, then one beside the script. Each stays
// open until its file or that of a linked universe changes.
class Universes {
public:
    explicit Universes(const Directories& suiteDirectories) : directories(suiteDirectories) {}

    // Finds the file of the exact name, or else files that differ in letter case, or else universes of that
    // name. A document that was never saved has no folder yet.
    std::vector<std::string> Find(const std::string& name, const std::string& documentFolder = "");
    std::vector<std::string> NamesFor(const std::string& documentFolder);  // by which Find finds one
    // By the name of its file. Throws a FileError when there is none, when several differ from the name in
    // letter case alone, or when it can't be opened.
    std::shared_ptr<const UniverseFile> Open(const std::string& name, const std::string& documentFolder = "");

    // That there is none of this name, and which folders were searched.
    std::string TextOfMissing(const std::string& name, const std::string& documentFolder) const;

private:
    std::vector<std::string> FoldersFor(const std::string& documentFolder) const;
    std::vector<std::string> FindIn(const std::string& folder, const std::string& name);
    std::shared_ptr<const UniverseFile> OpenIn(const std::string& folder, const std::string& name);

    const Directories& directories;
    std::map<std::string, std::shared_ptr<const UniverseFile>> open;  // by their paths
};

}  // namespace reporting
