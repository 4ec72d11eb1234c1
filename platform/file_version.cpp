#include "platform/file_version.h"

#include <sys/stat.h>

#include <chrono>
#include <cstring>
#include <sstream>
#include <vector>

#include "platform/files.h"

namespace {

std::int64_t nanoseconds(const timespec& time) {
    return std::int64_t{time.tv_sec} * 1'000'000'000 + time.tv_nsec;
}

std::uint64_t checksumOf(const std::string& path) {
    constexpr std::size_t wordsInBlock = 8192;
    constexpr std::uint64_t factor = 0x9e3779b97f4a7c15;
    std::uint64_t sum = 0;
    if (platform::hasGapOver(path, 1 << 20)) return sum;  // it may seem to have no end
    const int file = platform::openFile(path, platform::FileAccess::read);
    if (file < 0) return sum;
    std::vector<std::uint64_t> words(wordsInBlock);
    while (true) {
        const std::int64_t count = platform::readFile(file, words.data(), wordsInBlock * sizeof words[0]);
        if (count <= 0) break;
        const auto bytes = static_cast<std::size_t>(count), used = (bytes + 7) / sizeof words[0];
        std::memset(reinterpret_cast<char*>(words.data()) + bytes, 0, used * sizeof words[0] - bytes);
        for (std::size_t i = 0; i < used; i++) {
            sum = (sum ^ words[i]) * factor;
            sum ^= sum >> 32;
        }
    }
    platform::closeFile(file);
    return sum;
}

// Whether a change from now on gets another time.
bool isPast(std::int64_t time) {
    constexpr std::int64_t coarsest = 2'000'000'000;  // on memory cards
    timespec now{};
    clock_gettime(CLOCK_REALTIME, &now);
    return time + coarsest < nanoseconds(now);
}

}  // namespace

std::optional<platform::FileVersion::Status> platform::FileVersion::StatusOf(const std::string& path) {
    struct stat found {};
    if (stat(path.c_str(), &found) != 0) return {};
    return Status{found.st_dev, found.st_ino, static_cast<std::uint64_t>(found.st_size),
                  nanoseconds(found.st_mtim), nanoseconds(found.st_ctim)};
}

platform::FileVersion::FileVersion(const std::string& path)
    : status(StatusOf(path)), isSettled(status && isPast(status->changed)), checksum(checksumOf(path)) {}

platform::FileVersion platform::FileVersion::FromText(const std::string& text) {
    FileVersion version;
    Status known{};
    if (std::istringstream(text) >> known.size >> version.checksum) version.status = known;
    return version;
}

std::string platform::FileVersion::Text() const {
    return status ? std::to_string(status->size) + ' ' + std::to_string(checksum) : "";
}

bool platform::FileVersion::IsIn(const std::string& path) const {
    const std::optional<Status> present = StatusOf(path);
    if (!present || !status) return !present && !status;
    if (isSettled && present == status) return true;
    const FileVersion now(path);
    if (now.checksum != checksum || now.status->size != status->size) return false;
    status = now.status;
    isSettled = now.isSettled;
    return true;
}
