/*
 * Opens universes by name from the folder of universes and keeps what it opened, so that later
 * calls share one object until the file changes on disk.
 */
#include "outside/mavik/application/universes.h"

#include "outside/mavik/files/file_error.h"
#include "platform/unicode_case.h"

namespace mavik {

std::vector<std::string> Universes::Names() const {
    return namesOfKind(directories.Path(Directory::universes), FileKind::universe);
}

std::shared_ptr<const UniverseFile> Universes::Open(const std::string& name) {
    // A document may come from anybody, so only the files of the folder count, never a path.
    for (const std::string& known : Names()) {
        // Letter case doesn't count, and the path is built from known, so the spelling in the
        // folder is used.
        if (platform::toLowerUnicode(known) != platform::toLowerUnicode(name)) continue;
        std::string path = directories.PathOf(known, FileKind::universe, Directory::universes);
        // A path not met before starts as null and is loaded. After a change the entry is
        // replaced, while callers that hold the former object keep it.
        std::shared_ptr<const UniverseFile>& file = open[path];
        if (!file || file->HasChangedOnDisk()) file = std::make_shared<UniverseFile>(path);
        return file;
    }
    throw FileError(FileFault::missing, "There is no universe \"" + name + "\" in the folder " +
                                            directories.Path(Directory::universes) + ".");
}

}  // namespace mavik
