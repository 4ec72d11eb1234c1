#include "platform/written_files.h"

#include <sys/stat.h>
#include <sys/xattr.h>

#include <array>
#include <cerrno>
#include <optional>
#include <system_error>

#include "platform/checksum.h"
#include "platform/files.h"
#include "platform/recent_texts.h"

static constexpr const char* attribute = "user.orx.written";

static std::string markOf(const std::string& path) {
    std::string name = platform::realPath(path);
    name.erase(0, name.rfind('/') + 1);  // its folder may be moved
    const std::string contents = platform::readWholeFile(path).value_or("");
    const std::uint32_t crc = platform::crc32(0, name.data(), name.size());
    // Of a log that is too large to be read, the size alone tells changes.
    const std::uint64_t size = platform::fileStatus(path).value_or(platform::FileStatus()).size;
    return std::to_string(platform::crc32(crc, contents.data(), contents.size())) + ' ' +
           std::to_string(size);
}

// Where files can't hold a mark, the user's settings have those of the last ones, each before its path.
static platform::RecentTexts listedMarks() {
    return {"Written Files", "file", 1, 100};
}

static std::string listedWith(const std::string& path) {
    const std::string place = platform::realPath(path);
    for (const std::string& listed : listedMarks().All())
        if (const std::size_t start = listed.find('/'); start != listed.npos && listed.substr(start) == place)
            return listed;
    return "";
}

// Tells whether somebody else has put another file there, whose mark stands in other settings.
static std::string numberOf(const std::string& path) {
    struct stat file {};
    return stat(path.c_str(), &file) == 0 ? '#' + std::to_string(file.st_ino) : "";
}

// Nothing: it has none.
static std::optional<std::string> markOn(const std::string& path) {
    std::array<char, 64> mark{};
    const ssize_t size = getxattr(path.c_str(), attribute, mark.data(), mark.size());
    if (size >= 0) return std::string(mark.data(), static_cast<std::size_t>(size));
    if (errno != ENOTSUP) return {};
    const std::string listed = listedWith(path);
    if (listed.empty()) return {};
    const std::string known = listed.substr(0, listed.find_first_of("#/"));
    const bool isSameFile = listed.starts_with(known + numberOf(path) + '/');
    return known.empty() || isSameFile || known == markOf(path) ? std::optional(known) : std::nullopt;
}

static bool putMark(const std::string& path, const std::string& mark) {
    if (setxattr(path.c_str(), attribute, mark.data(), mark.size(), 0) == 0 || errno != ENOTSUP) return true;
    platform::RecentTexts marks = listedMarks();
    if (const std::string former = listedWith(path); !former.empty()) marks.Remove(former);
    marks.Add(mark + (mark.empty() ? "" : numberOf(path)) + platform::realPath(path));
    return markOn(path) == mark;
}

bool platform::isAsWritten(const std::string& path) {
    const std::optional<std::string> mark = markOn(path);
    return mark && !mark->empty() && *mark == markOf(path);
}

bool platform::hasMark(const std::string& path) {
    return markOn(path).has_value();
}

void platform::markAsWritten(const std::string& path) {
    putMark(path, markOf(path));
}

bool platform::markAsOther(const std::string& path) {
    return markOn(path) == "" || putMark(path, "");
}

std::string platform::moveAside(const std::string& path) {
    std::errc error = std::errc::file_exists;
    std::string place;
    for (int number = 1; error == std::errc::file_exists; number++) {
        place = path + '.' + std::to_string(number);
        error = renameFile(path, place);
    }
    return error == std::errc() ? place : "";
}
