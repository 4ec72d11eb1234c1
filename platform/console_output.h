#pragma once

#include <functional>
#include <streambuf>
#include <string>
#include <thread>

namespace platform {

// Shows what a program prints while it works or waits, in a log file too, though it is written in large
// pieces. Errors on std::cerr begin a line of their own. A signal that ends the program, such as those of
// Ctrl+C, `kill` and limits of time, does so when everything is written, and is told as an error. One object
// lives as long as the program runs.
class ConsoleOutput {
public:
    // What others work on for the program, such as a database, is told before it ends by a signal.
    explicit ConsoleOutput(std::string programName, std::function<void()> stopOthers = {});
    ~ConsoleOutput();
    ConsoleOutput(const ConsoleOutput&) = delete;
    ConsoleOutput& operator=(const ConsoleOutput&) = delete;

    bool IsWritten();  // all that was printed so far

private:
    void Watch();
    [[noreturn]] void EndBySignal(int signal);

    std::string name;
    std::function<void()> beforeEnd;
    std::streambuf *formerOutput, *formerErrors;
    std::thread watcher;
};

// Before code of others runs, which may end the program: what was printed so far isn't lost with it.
void flushPrinted();

}  // namespace platform
