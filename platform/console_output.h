#pragma once

#include <string>
#include <thread>

namespace platform {

// Shows what a program prints while it works or waits, in a log file too, though it is written in large
// pieces. A signal that ends the program, such as those of Ctrl+C, `kill` and limits of time, does so when
// everything is written, and is told as an error. One object lives as long as the program runs.
class ConsoleOutput {
public:
    explicit ConsoleOutput(std::string programName);
    ~ConsoleOutput();
    ConsoleOutput(const ConsoleOutput&) = delete;
    ConsoleOutput& operator=(const ConsoleOutput&) = delete;

    bool IsWritten();  // all that was printed so far

private:
    void Watch();
    [[noreturn]] void EndBySignal(int signal);

    std::string name;
    std::thread watcher;
};

}  // namespace platform
