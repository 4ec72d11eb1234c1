/*
 * Builds a native path from left to right, where the path so far is the folder in which the next
 * part is looked up. Each part is tried as written before its folder is searched. One that isn't
 * found stays as written, so files yet to be made can be named too.
 */
#include "platform/engine_paths.h"

#include <algorithm>

#include "platform/files.h"
#include "platform/folder_names.h"
#include "platform/letter_case.h"
#include "platform/spelled_names.h"
#include "platform/text.h"
#include "platform/text_parts.h"

namespace platform {

namespace {

// The first entry in alphabetical order that differs in letter case alone. An entry with characters that code
// page 1252 lacks is found by its escaped name, or by "?" when it is the only one.
std::string findInAnyCase(const std::string& folder, std::string_view name) {
    std::string found, unwritable;
    int unwritableCount = 0;
    const std::string readable = readableName(name);
    const bool isSpelled = readable != name;
    for (std::string& entry : namesLike(folder.empty() ? "." : folder, readable)) {
        if (isSpelled && !equalNoCase(nameFromUtf8(entry), name)) continue;
        // An entry that changes on the way to the engine's text and back has characters which that
        // text can't hold.
        if (toUtf8(fromUtf8(entry)) != entry) {
            unwritableCount++;
            unwritable = std::move(entry);
        } else if (found.empty() || entry < found) {
            found = std::move(entry);
        }
    }
    // With two such entries it would be unclear which one is meant, so neither is taken.
    return found.empty() && unwritableCount == 1 ? unwritable : found;
}

}  // namespace

std::optional<std::string> nativePath(std::string_view name) {
    name = withoutFilling(name);
    if (name.find('\0') != name.npos) return {};
    std::string path;
    if (hasDrive(name)) {
        if (toUpper(name[0]) != 'C') return {};
        // "C:\Data\a.txt" goes on as "\Data\a.txt". Its first part is empty and adds no second
        // "/", which gives "/Data/a.txt".
        name.remove_prefix(2);
        path = "/";
    }
    while (!name.empty()) {
        std::size_t length = std::ranges::find_if(name, isSeparator) - name.begin();
        std::string_view part = name.substr(0, length);
        std::string exact = path + toUtf8(part);
        if (!part.empty() && !fileStatus(exact)) {
            std::string found = findInAnyCase(path, part);
            if (!found.empty()) exact = path + found;
        }
        path = std::move(exact);
        if (length < name.size() && !path.ends_with('/')) path += '/';
        name.remove_prefix(std::min(length + 1, name.size()));
    }
    return path;
}

}  // namespace platform
