#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <string>

#include "orx.h"
#include "platform/engine_paths.h"

constexpr int16_t ORX_IN_CURRENT_FOLDER = 1, ORX_IN_DIRECTORIES = 2;  // flags of OrxFSSearchPath
constexpr uint16_t ORX_READ_TEXT = 0x20;  // mode of OrxFSOpenFile for sources; modules are opened with 0

// Finds a file that a macro names. The folder of the macro comes before the current folder, which may hold
// files of other people.
struct FileSearch {
    const char* extension;                 // of names without one
    std::span<const std::string> folders;  // of the macro and its callers
    const std::string& directories;        // of the host, separated by semicolons; behind the current folder

    ORX_ERROR Find(orxInstance* instance, const char* name, std::string& found) const {
        char path[4096];
        auto search = [&](int16_t flags, const char* wanted) {
            ORX_ERROR error = OrxFSSearchPath(instance, flags, directories.c_str(), wanted, 1, &extension,
                                              path, sizeof path);
            if (!error) found = path;
            return error;
        };
        auto liesIn = [&](const std::string& folder) {
            return !folder.empty() && search(ORX_IN_CURRENT_FOLDER, (folder + name).c_str()) == 0;
        };
        if (name && !platform::isAbsolute(name) && std::ranges::any_of(folders, liesIn)) return 0;
        return search(ORX_IN_CURRENT_FOLDER | ORX_IN_DIRECTORIES, name);
    }
};
