#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// The file quillon.log in the folder where the program was started. The first line of a program begins
// a new one, in place of an earlier one that nobody has changed. A line that can't be written is lost.
class ConsoleLog {
public:
    ConsoleLog();
    ~ConsoleLog();
    ConsoleLog(const ConsoleLog&) = delete;
    ConsoleLog& operator=(const ConsoleLog&) = delete;

    // Gives the new name of the file that was in its place. Empty: there was none.
    std::string Append(std::string_view text);

private:
    std::string path;
    std::optional<std::uint64_t> written;  // bytes; nothing: it isn't begun
};
