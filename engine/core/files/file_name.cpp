/*
 * Cuts a file name into drive, directory, base name and extension, and joins such parts into a
 * name again. Splitting fills the parts even when it reports some as too long. Joining puts in the
 * colon, separator and dot that the parts themselves may lack.
 */
#include "core/files/file_name.h"

#include "core/files/paths.h"
#include "platform/letter_case.h"
#include "platform/spelled_names.h"

static constexpr std::size_t longestDirectory = 4095;
static constexpr std::size_t longestBaseName = 255;
static constexpr std::size_t longestExtension = 250;

static uint16_t check(const std::string& part, std::size_t longest, FileNameFault fault) {
    // Both lengths must be over the limit: a part that is long only in its stored spelling passes
    // if its readable form is short enough.
    const bool isTooLong = part.size() > longest && platform::readableName(part).size() > longest;
    return isTooLong ? uint16_t{fault} : uint16_t{0};
}

uint16_t splitPath(std::string_view name, FileName& parts) {
    parts = {};
    if (hasDrive(name)) {
        parts.drive = platform::toUpper(name[0]);
        name.remove_prefix(2);
    }
    std::size_t base = name.find_last_of("/\\") + 1;  // 0 without a separator
    std::size_t dot = name.find_last_of('.');
    // A dot in the directory starts no extension: in "a.b/c" the dot is at 1 and the base name at
    // 4.
    bool hasDot = dot != std::string_view::npos && dot >= base;
    parts.directory = name.substr(0, base);
    parts.baseName = name.substr(base, hasDot ? dot - base : std::string_view::npos);
    if (hasDot) parts.extension = name.substr(dot + 1);
    return uint16_t(check(parts.directory, longestDirectory, badDirectory) |
                    check(parts.baseName, longestBaseName, badBaseName) |
                    check(parts.extension, longestExtension, badExtension));
}

std::string joinPath(const FileName& parts) {
    std::string name = parts.drive.empty() ? "" : parts.drive + ":";
    name += parts.directory;
    if (!name.empty() && !isSeparator(name.back())) name += '/';
    name += parts.baseName;
    if (parts.extension.empty()) return name;
    // The extension may come with its dot, so "bas" and ".bas" give the same name.
    if (parts.extension[0] != '.') name += '.';
    return name + parts.extension;
}
