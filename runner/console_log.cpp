#include "runner/console_log.h"

#include "platform/files.h"

// The current folder changes with the macros that run, the log's doesn't.
ConsoleLog::ConsoleLog() : path(platform::absolutePath("quillon.log")) {}

// It begins with what the compiler tells. Another file of that name is somebody's own, and stays in front.
static bool isFormerLog(const std::string& path) {
    return platform::readWholeFile(path).value_or("").starts_with("Compiling ");
}

void ConsoleLog::Append(std::string_view text) {
    const bool isReplaced = !isBegun && isFormerLog(path);
    int file = isReplaced ? -1 : platform::openFile(path, platform::FileAccess::write);
    if (file == -1) file = platform::createFile(path, false);
    if (file == -1) return;
    isBegun = true;
    platform::seekFile(file, 0, platform::FileOrigin::end);
    platform::writeFile(file, text.data(), text.size());
    platform::closeFile(file);
}
