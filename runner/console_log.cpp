#include "runner/console_log.h"

#include <cstdint>
#include <system_error>

#include "platform/files.h"

// The current folder changes with the macros that run, the log's doesn't.
ConsoleLog::ConsoleLog() : path(platform::absolutePath("quillon.log")) {}

// Lines of the console end as those of few other files here do, which may be a user's own.
static bool isOther(const std::string& path) {
    constexpr std::string_view lineEnd = "\r\n";
    constexpr std::size_t blockSize = 1 << 16;
    const int file = platform::openFile(path, platform::FileAccess::read);
    if (file == -1) return false;
    std::string start(blockSize, '\0');
    const std::int64_t count = platform::readFile(file, start.data(), start.size());
    platform::closeFile(file);
    return count != 0 && start.find(lineEnd) == start.npos;
}

// Empty: it can't be moved.
static std::string moveAside(const std::string& path) {
    std::errc error = std::errc::file_exists;
    std::string place;
    for (int number = 1; error == std::errc::file_exists; number++) {
        place = path + '.' + std::to_string(number);
        error = platform::renameFile(path, place);
    }
    return error == std::errc() ? place : "";
}

std::string ConsoleLog::Append(std::string_view text) {
    std::string moved;
    if (!isBegun && isOther(path)) {
        moved = moveAside(path);
        if (moved.empty()) return "";
    }
    int file = isBegun ? platform::openFile(path, platform::FileAccess::write) : -1;
    if (file == -1) file = platform::createFile(path, false);
    if (file == -1) return moved;
    isBegun = true;
    platform::seekFile(file, 0, platform::FileOrigin::end);
    platform::writeFile(file, text.data(), text.size());
    platform::closeFile(file);
    return moved;
}
