#include "reporting/application/universes.h"

#include <algorithm>

#include "platform/unicode_case.h"
#include "reporting/files/file_error.h"

namespace mavik {

std::vector<std::string> Universes::Names() const {
    return namesOfKind(directories.Path(Directory::universes), FileKind::universe);
}

std::vector<std::string> Universes::Find(const std::string& name) {
    std::string lowerName = platform::toLowerUnicode(name);
    std::vector<std::string> files = Names(), found;
    auto sameName = std::ranges::find(files, lowerName, platform::toLowerUnicode);
    if (sameName != files.end()) return {*sameName};
    for (const std::string& file : files) {
        try {
            if (platform::toLowerUnicode(Open(file)->Universe().Definition().name) == lowerName)
                found.push_back(file);
        } catch (const FileError&) {  // a damaged one hides no other
        }
    }
    return found;
}

std::shared_ptr<const UniverseFile> Universes::Open(const std::string& name) {
    std::string lowerName = platform::toLowerUnicode(name);
    std::string key = directories.Path(Directory::universes) + '/' + lowerName;
    auto known = open.find(key);
    if (known != open.end() && !known->second->HasChangedOnDisk()) return known->second;
    // A document may come from anybody, so only the files of the folder count, never a path.
    for (const std::string& file : Names()) {
        if (platform::toLowerUnicode(file) != lowerName) continue;
        std::string path = directories.PathOf(file, FileKind::universe, Directory::universes);
        return open[key] = std::make_shared<UniverseFile>(path);
    }
    throw FileError(FileFault::missing, "There is no universe \"" + name + "\" in the folder " +
                                            directories.Path(Directory::universes) + ".");
}

}  // namespace mavik
