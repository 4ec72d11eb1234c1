#include "runner/console_log.h"

#include "platform/files.h"

// The current folder changes with the macros that run, the log's doesn't.
ConsoleLog::ConsoleLog() : path(platform::absolutePath("quillon.log")) {}

void ConsoleLog::Append(std::string_view text) {
    int file = isBegun ? platform::openFile(path, platform::FileAccess::write) : -1;
    if (file == -1) file = platform::createFile(path, false);
    if (file == -1) return;
    isBegun = true;
    platform::seekFile(file, 0, platform::FileOrigin::end);
    platform::writeFile(file, text.data(), text.size());
    platform::closeFile(file);
}
