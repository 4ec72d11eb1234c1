#include "runner/console_log.h"

#include "platform/files.h"
#include "platform/written_files.h"

// The current folder changes with the macros that run, the log's doesn't.
ConsoleLog::ConsoleLog() : path(platform::absolutePath("quillon.log")) {}

ConsoleLog::~ConsoleLog() {
    if (isBegun) platform::markAsWritten(path);
}

// Nobody knows whose text it is: notes have been saved there, and another program may still write its log.
static bool hasText(const std::string& path) {
    const int file = platform::openFile(path, platform::FileAccess::read);
    if (file == -1) return false;
    char first = 0;
    const bool isEmpty = platform::readFile(file, &first, 1) == 0;
    platform::closeFile(file);
    return !isEmpty;
}

std::string ConsoleLog::Append(std::string_view text) {
    std::string moved;
    if (!isBegun && hasText(path) && !platform::isAsWritten(path).value_or(false)) {
        moved = platform::moveAside(path);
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
