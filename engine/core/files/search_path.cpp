/*
 * Splits the wanted name, tries it where it stands and then in the listed directories, and gives
 * the full path of the first match. The name travels as a FileName, so that an extension or a
 * directory can be exchanged without cutting text again. Errors and exceptions leave as an
 * ORX_ERROR.
 */
#include <algorithm>
#include <optional>
#include <span>

#include "core/errors/error.h"
#include "core/files/file_name.h"
#include "core/files/paths.h"
#include "core/orx_file_search.h"
#include "platform/files.h"
#include "platform/text_parts.h"

// The search hook of an instance whose host installed none.

namespace {

using Extensions = std::span<const char* const>;

bool isFile(const FileName& name) {
    // A name such as ".profile" splits into an empty base name and the extension "profile", so
    // both tests are needed to leave out names that begin with a dot.
    bool isHidden = name.baseName.empty() || name.baseName[0] == '.';
    std::optional<std::string> path = nativePath(joinPath(name));
    if (isHidden || !path) return false;
    std::optional<platform::FileStatus> status = platform::fileStatus(*path);
    return status && !status->isFolder;
}

// A name that has an extension is tried with no other. The one that matched stays in the name.
bool tryExtensions(FileName& name, Extensions extensions) {
    if (!name.extension.empty()) return isFile(name);
    // An empty entry tries the name as it is. With an empty list, a name without an extension is
    // never found.
    for (const char* extension : extensions) {
        name.extension = extension;
        if (isFile(name)) return true;
    }
    // findFile copies this name for the next directories. If the last extension stayed in it, only
    // that one would be tried there.
    name.extension.clear();
    return false;
}

ORX_ERROR giveFullPath(const FileName& name, char* result, uint16_t resultSize) {
    std::string path = fullPath(joinPath(name));
    // The closing zero needs room as well: a buffer of 4096 takes a path of 4095 bytes at most.
    if (path.size() >= resultSize) return Message::BadFileName;
    *std::ranges::copy(path, result).out = 0;
    return 0;
}

// Leaves the full name of the file in `name`.
bool findFile(int16_t flags, std::string_view directories, Extensions extensions, FileName& name) {
    // A name with a drive or directory is tried only at that place, whatever the flags say.
    bool isPlaced = !name.drive.empty() || !name.directory.empty();
    if ((isPlaced || flags & ORX_IN_CURRENT_FOLDER) && tryExtensions(name, extensions)) return true;
    if (isPlaced || !(flags & ORX_IN_DIRECTORIES)) return false;
    while (!directories.empty()) {
        FileName placed;
        std::string directory(platform::takeUntil(directories, ";"));
        // The separator makes splitPath take the whole entry as a directory; "lib.d" would
        // otherwise become a base name and an extension. An empty entry stays empty and so means
        // the current folder.
        if (!directory.empty()) directory += '/';
        // An entry with a part that is too long is passed over, and the search goes on.
        if (splitPath(directory, placed)) continue;
        placed.baseName = name.baseName;
        placed.extension = name.extension;
        if (!tryExtensions(placed, extensions)) continue;
        name = placed;
        return true;
    }
    return false;
}

}  // namespace

ORX_ERROR OrxSearchPath(int16_t flags, const char* directories, const char* name, uint16_t extensionCount,
                        const char* const* extensions, char* result, uint16_t resultSize) {
    return resultOf([&]() -> ORX_ERROR {
        FileName parts;
        if (!name || splitPath(name, parts)) return Message::BadFileName;
        if (!findFile(flags, directories ? directories : "", {extensions, extensionCount}, parts))
            return Message::FileNotFound;
        return giveFullPath(parts, result, resultSize);
    });
}

ORX_ERROR OrxSearchPathEx(orxInstance*, int16_t flags, const char* directories, const char* name,
                          uint16_t extensionCount, const char* const* extensions, char* result,
                          uint16_t resultSize) {
    // The instance has no part in the search, so both forms give the same result.
    return OrxSearchPath(flags, directories, name, extensionCount, extensions, result, resultSize);
}
