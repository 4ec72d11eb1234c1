/*
 * Takes the paths of macros apart as plain text, without looking at the disk. A dot in a folder's
 * name isn't taken for an extension.
 */
#include "runner/file_names.h"

#include <algorithm>

#include "platform/character_kinds.h"
#include "platform/letter_case.h"

static std::size_t nameStart(const std::string& path) {
    // Without a separator, npos + 1 wraps to 0, so the whole path is the name.
    return path.find_last_of("/\\") + 1;
}

bool hasExtension(const std::string& path) {
    return path.find('.', nameStart(path)) != std::string::npos;
}

bool namesKind(const std::string& path) {
    const std::string extension = hasExtension(path) ? path.substr(path.rfind('.') + 1) : "";
    return !extension.empty() && platform::isLetter(extension.front()) &&
           std::ranges::all_of(extension, platform::isLetterOrDigit);
}

bool isModuleName(const std::string& path) {
    constexpr std::string_view ending = ".orb";
    return path.size() > ending.size() &&
           platform::equalNoCase(path.substr(path.size() - ending.size()), ending);
}

std::string fileNameOf(const std::string& path) {
    return path.substr(nameStart(path));
}

// Just the last part goes: "a.b.orx" becomes "a.b.orb", while "v1.2/macro" has no extension and
// becomes "v1.2/macro.orb".
std::string replaceExtension(const std::string& path, const std::string& extension) {
    return path.substr(0, hasExtension(path) ? path.rfind('.') : path.size()) + extension;
}
