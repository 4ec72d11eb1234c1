#pragma once

#include <string>
#include <string_view>

// The file quillon.log in the folder where the program was started. The first line of a program begins it
// anew. A line that can't be written is lost.
class ConsoleLog {
public:
    ConsoleLog();

    void Append(std::string_view text);

private:
    std::string path;
    bool isBegun = false;
};
