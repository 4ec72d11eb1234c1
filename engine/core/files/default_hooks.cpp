#include <algorithm>
#include <optional>

#include "core/files/paths.h"
#include "core/orx.h"
#include "platform/clock.h"
#include "platform/files.h"

// The hooks of an instance whose host installed none, but for the search.

namespace {

constexpr uint16_t failed = 0xffff;
constexpr uint16_t longestTransfer = failed - 1;

std::optional<std::string> pathOf(const char* name) {
    return name ? nativePath(name) : std::nullopt;
}

int32_t narrow(int64_t position) {
    return position > INT32_MAX ? -1 : static_cast<int32_t>(position);
}

}  // namespace

// The lowest two bits of the mode ask for reading, writing or both. The other bits ask for locks, which these
// hooks don't take.
ORX_FILE OrxOpenFile(const char* name, uint16_t mode) {
    constexpr platform::FileAccess accesses[] = {platform::FileAccess::read, platform::FileAccess::write,
                                                 platform::FileAccess::readWrite};
    std::optional<std::string> path = pathOf(name);
    int file = path ? platform::openFile(*path, accesses[std::min(mode & 3, 2)]) : -1;
    return file < 0 ? ORX_NO_FILE : file;
}

ORX_FILE OrxCreatFile(const char* name, uint16_t attribute, void*) {
    constexpr uint16_t readOnly = 1;
    std::optional<std::string> path = pathOf(name);
    int file = path ? platform::createFile(*path, attribute & readOnly) : -1;
    return file < 0 ? ORX_NO_FILE : file;
}

int32_t OrxCloseFile(ORX_FILE file) {
    return platform::closeFile(static_cast<int>(file)) ? 0 : -1;
}

int32_t OrxLseekFile(ORX_FILE file, int32_t offset, uint16_t origin) {
    if (origin > 2) return -1;
    return narrow(platform::seekFile(static_cast<int>(file), offset, platform::FileOrigin(origin)));
}

uint16_t OrxReadFile(ORX_FILE file, void* buffer, uint16_t count) {
    int64_t got = platform::readFile(static_cast<int>(file), buffer, std::min(count, longestTransfer));
    return got < 0 ? failed : static_cast<uint16_t>(got);
}

uint16_t OrxWriteFile(ORX_FILE file, const void* buffer, uint16_t count) {
    int64_t written = platform::writeFile(static_cast<int>(file), buffer, std::min(count, longestTransfer));
    return written < 0 ? failed : static_cast<uint16_t>(written);
}

uint32_t OrxFileDateTime(const char* name) {
    std::optional<std::string> path = pathOf(name);
    std::optional<platform::FileStatus> status;
    if (path) status = platform::fileStatus(*path);
    if (!status || status->isFolder) return 0;
    const platform::LocalTime time = platform::localTime(status->modified);
    if (time.year < 1980) return 0;
    auto date = static_cast<uint32_t>((time.year - 1980) << 9 | time.month << 5 | time.day);
    return date << 16 | static_cast<uint32_t>(time.hour << 11 | time.minute << 5 | time.second / 2);
}

ORX_FILE OrxOpenFileEx(orxInstance*, const char* name, uint16_t mode) {
    return OrxOpenFile(name, mode);
}
ORX_FILE OrxCreatFileEx(orxInstance*, const char* name, uint16_t attribute, void* argument) {
    return OrxCreatFile(name, attribute, argument);
}
int32_t OrxCloseFileEx(orxInstance*, ORX_FILE file) {
    return OrxCloseFile(file);
}
int32_t OrxLseekFileEx(orxInstance*, ORX_FILE file, int32_t offset, uint16_t origin) {
    return OrxLseekFile(file, offset, origin);
}
uint16_t OrxReadFileEx(orxInstance*, ORX_FILE file, void* buffer, uint16_t count) {
    return OrxReadFile(file, buffer, count);
}
uint16_t OrxWriteFileEx(orxInstance*, ORX_FILE file, const void* buffer, uint16_t count) {
    return OrxWriteFile(file, buffer, count);
}
uint32_t OrxFileDateTimeEx(orxInstance*, const char* name) {
    return OrxFileDateTime(name);
}
