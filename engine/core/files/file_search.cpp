/*
 * Looks for a file beside the macros first, folder by folder, and then in the current folder and
 * the host's directories. Every try goes through OrxFSSearchPath, and so through the file hooks of
 * the instance.
 */
#include "core/files/file_search.h"

#include <algorithm>

#include "core/files/paths.h"

static constexpr int16_t here = 1, inDirectories = 2;

std::string folderOfFile(const std::string& path) {
    return path.substr(0, path.find_last_of("/\\") + 1);
}

ORX_ERROR FileSearch::Find(orxInstance& instance, const char* name, std::string& found) const {
    char path[4096];
    auto search = [&](int16_t places, const char* wanted) {
        ORX_ERROR error =
            OrxFSSearchPath(&instance, places, directories.c_str(), wanted, 1, &extension, path, sizeof path);
        // A failed search leaves `found` as it was.
        if (!error) found = path;
        return error;
    };
    auto liesIn = [&](const std::string& folder) {
        // With an empty folder the bare name would be searched in the current folder, ahead of the
        // remaining folders.
        return !folder.empty() && search(here, (folder + name).c_str()) == 0;
    };
    if (name && !isAbsolute(name) && std::ranges::any_of(folders, liesIn)) return 0;
    return search(directories.empty() ? here : here | inDirectories, name);
}
