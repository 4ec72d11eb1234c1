#include "runtime/files/file_search.h"

#include <algorithm>

#include "core/files/paths.h"
#include "platform/files.h"
#include "platform/letter_case.h"
#include "platform/text.h"
#include "runtime/files/file_names.h"

bool isHiddenName(std::string_view name) {
    return name.starts_with('.') && name != "." && name != "..";
}

bool matchesPattern(std::string_view name, std::string_view pattern) {
    constexpr std::size_t none = std::string_view::npos;
    std::size_t at = 0, next = 0;  // in the name and in the pattern
    std::size_t star = none,
                afterStar = 0;  // the last one, and where in the name the pattern behind it is tried
    while (at < name.size() || next < pattern.size()) {
        char wanted = next < pattern.size() ? pattern[next] : '\0';
        bool isAtPart = at == name.size() || name[at] == '.';
        if (wanted == '*') {
            star = next++;
            afterStar = at;
        } else if (wanted == '?') {
            next++;
            if (!isAtPart) at++;
        } else if (at < name.size() && next < pattern.size() &&
                   platform::toLower(wanted) == platform::toLower(name[at])) {
            next++;
            at++;
        } else if (at == name.size() && pattern.substr(next) == ".*") {
            return true;
        } else if (star != none && afterStar < name.size()) {
            next = star + 1;
            at = ++afterStar;
        } else {
            return false;
        }
    }
    return true;
}

static bool isWanted(const std::string& path, const std::string& name, int attributes) {
    if (!canBeNamed(name)) return false;
    std::optional<platform::FileStatus> status = platform::fileStatus(path);
    if (!status || (status->isFolder && !(attributes & folderEntry))) return false;
    return !isHiddenName(name) || attributes & hiddenFile;
}

static bool comesBefore(const std::string& left, const std::string& right) {
    int order = platform::compareNoCase(platform::fromUtf8(left), platform::fromUtf8(right));
    return order ? order < 0 : left < right;
}

FoundFiles findFiles(std::string_view pattern, int attributes) {
    // No disk here has a label.
    if (attributes & volumeLabel) return {};
    const std::size_t patternStart = platform::startOfFileName(pattern);
    std::string_view namePattern = pattern.substr(patternStart);
    if (namePattern.find_first_of(wildcards) == namePattern.npos) {
        std::string path = checkedPath(pattern);
        std::size_t nameStart = path.rfind('/') + 1;
        FoundFiles found{path.substr(0, nameStart), {}};
        std::string name = path.substr(nameStart);
        if (!name.empty() && isWanted(path, name, attributes)) found.names.push_back(name);
        return found;
    }

    // A file whose own name has a wildcard must not stand for the pattern.
    FoundFiles found{checkedPath(pattern.substr(0, patternStart)), {}};
    for (const std::string& entry : platform::namesIn(found.folder.empty() ? "." : found.folder)) {
        bool matches = matchesPattern(platform::fromUtf8(entry), namePattern);
        if (matches && isWanted(found.folder + entry, entry, attributes)) found.names.push_back(entry);
    }
    std::sort(found.names.begin(), found.names.end(), comesBefore);
    if (!(attributes & folderEntry)) return found;
    auto place = found.names.begin();
    for (const char* entry : {".", ".."}) {
        if (matchesPattern(entry, namePattern)) place = found.names.insert(place, entry) + 1;
    }
    return found;
}
