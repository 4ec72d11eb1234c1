#include "runner/console_log.h"

#include "platform/files.h"
#include "platform/written_files.h"

// The current folder changes with the macros that run, the log's doesn't.
ConsoleLog::ConsoleLog() : path(platform::absolutePath("quillon.log")) {}

static std::uint64_t sizeOfText(const std::string& path) {
    const std::optional<platform::FileStatus> status = platform::fileStatus(path);
    return status && !status->isFolder ? status->size : 0;
}

ConsoleLog::~ConsoleLog() {
    // Otherwise its user has added notes, or another program its lines.
    if (written && sizeOfText(path) == *written) platform::markAsWritten(path);
}

std::string ConsoleLog::Append(std::string_view text) {
    std::string moved;
    // Nobody knows whose text it is: notes, for instance, or the log of a program that still writes it.
    if (!written && sizeOfText(path) > 0 && !platform::isAsWritten(path)) {
        moved = platform::moveAside(path);
        if (moved.empty()) return "";
    }
    int file = written ? platform::openFile(path, platform::FileAccess::write) : -1;
    if (file == -1) {
        file = platform::createFile(path, false);
        if (file == -1) return moved;
        written = 0;
    }
    platform::seekFile(file, 0, platform::FileOrigin::end);
    platform::writeFile(file, text.data(), text.size());
    *written += text.size();
    platform::closeFile(file);
    return moved;
}
