#include "runner/console_log.h"

#include <filesystem>
#include <fstream>

#include "platform/files.h"

// The current folder changes with the macros that run, the log's doesn't.
ConsoleLog::ConsoleLog() : path(platform::absolutePath("quillon.log")) {}

void ConsoleLog::Append(std::string_view text) {
    std::error_code ignored;
    if (!isBegun) std::filesystem::remove(path, ignored);
    isBegun = true;
    std::ofstream(path, std::ios::app) << text;
}
