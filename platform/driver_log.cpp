/*
 * Works out which log the driver keeps for this process, reads it, and removes it if no line
 * begins with anything but "PQfinish: ". The first other line ends the work and leaves the file
 * alone.
 */
#include "platform/driver_log.h"

#include <algorithm>
#include <filesystem>
#include <sstream>
#include <string>

#include "platform/character_kinds.h"
#include "platform/files.h"
#include "platform/user.h"

namespace platform {

namespace {

// As the driver makes it: of the program's name only up to the first other sign.
std::string pathOfLog() {
    // The link /proc/self leads to the process number. A program "my-app.bin" run by "ann" as
    // process 412 gives "/tmp/psqlodbc_my-app_ann412.log".
    std::error_code unknown;
    const std::string program = std::filesystem::read_symlink("/proc/self/exe", unknown).filename(),
                      process = std::filesystem::read_symlink("/proc/self", unknown);
    auto isOther = [](char c) { return !platform::isLetterOrDigit(c) && c != '_' && c != '-'; };
    return "/tmp/psqlodbc_" + std::string(program.begin(), std::ranges::find_if(program, isOther)) + '_' +
           userName() + process + ".log";
}

}  // namespace

void removeDriverLog() {
    const std::string path = pathOfLog();
    std::error_code unknown;
    if (!std::filesystem::exists(path, unknown)) return;
    std::istringstream lines(readWholeFile(path).value_or(""));
    for (std::string line; std::getline(lines, line);) {
        if (!line.starts_with("PQfinish: ")) return;
    }
    std::filesystem::remove(path, unknown);
}

}  // namespace platform
