#include "core/files/paths.h"

#include <algorithm>

#include "platform/files.h"
#include "platform/folder_names.h"
#include "platform/letter_case.h"
#include "platform/text.h"

namespace {

// The first in the order of names, so that the answer doesn't change from one call to the next. A name with
// characters that the engine's text lacks is meant only when no other looks like it.
std::string findInAnyCase(const std::string& folder, std::string_view name) {
    std::string found, unwritable;
    int unwritableCount = 0;
    for (std::string& entry : platform::namesLike(folder.empty() ? "." : folder, name)) {
        if (platform::toUtf8(platform::fromUtf8(entry)) != entry) {
            unwritableCount++;
            unwritable = std::move(entry);
        } else if (found.empty() || entry < found) {
            found = std::move(entry);
        }
    }
    return found.empty() && unwritableCount == 1 ? unwritable : found;
}

}  // namespace

std::optional<std::string> nativePath(std::string_view name) {
    std::string path;
    if (hasDrive(name)) {
        if (platform::toUpper(name[0]) != 'C') return {};
        name.remove_prefix(2);
        path = "/";
    }
    while (!name.empty()) {
        std::size_t length = std::ranges::find_if(name, isSeparator) - name.begin();
        std::string_view part = name.substr(0, length);
        std::string exact = path + platform::toUtf8(part);
        if (!part.empty() && !platform::fileStatus(exact)) {
            std::string found = findInAnyCase(path, part);
            if (!found.empty()) exact = path + found;
        }
        path = std::move(exact);
        if (length < name.size() && !path.ends_with('/')) path += '/';
        name.remove_prefix(std::min(length + 1, name.size()));
    }
    return path;
}

std::string fullPath(std::string_view name) {
    std::optional<std::string> native = nativePath(name);
    if (!native) return std::string(name);
    std::string absolute = platform::absolutePath(*native);
    std::string text = platform::fromUtf8(absolute);
    // The engine's text can't spell every folder, but the name leads to the file from where it stands.
    return platform::toUtf8(text) == absolute ? text : platform::fromUtf8(*native);
}
