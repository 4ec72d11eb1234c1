#include "platform/console_output.h"

#include <fcntl.h>
#include <poll.h>
#include <stdio_ext.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <iostream>
#include <utility>

#include "platform/file_replacement.h"

namespace platform {

namespace {

constexpr int endingSignals[] = {SIGHUP, SIGINT, SIGTERM, SIGXCPU};
constexpr unsigned char programEnds = 0;

int signalPipe[2];
pid_t owner;

// Nothing else is allowed in here. A program that is just being started isn't the owner.
void handOn(int signal) {
    auto number = static_cast<unsigned char>(signal);
    if (getpid() == owner && write(signalPipe[1], &number, 1) != 1) _exit(128 + signal);
}

// False: the program is printing at this moment, perhaps to somebody who doesn't read.
bool flush() {
    if (ftrylockfile(stdout) != 0) return false;
    fflush_unlocked(stdout);
    funlockfile(stdout);
    return true;
}

std::atomic<bool> isLineOpen = false;  // the last line that was printed has no end yet

// Whether errors stand between what is printed, as on a terminal.
bool sharePlace() {
    struct stat output, errors;
    return fstat(STDOUT_FILENO, &output) == 0 && fstat(STDERR_FILENO, &errors) == 0 &&
           output.st_dev == errors.st_dev && output.st_ino == errors.st_ino;
}

// Single characters are written like any other text.
class UnbufferedStream : public std::streambuf {
protected:
    int overflow(int character) override {
        char text = static_cast<char>(character);
        return xsputn(&text, 1) == 1 ? character : traits_type::eof();
    }
};

class OutputBuffer : public UnbufferedStream {
protected:
    std::streamsize xsputn(const char* text, std::streamsize length) override {
        if (length > 0) isLineOpen = text[length - 1] != '\n';
        return static_cast<std::streamsize>(std::fwrite(text, 1, static_cast<std::size_t>(length), stdout));
    }
    int sync() override { return std::fflush(stdout); }
};

class ErrorBuffer : public UnbufferedStream {
protected:
    std::streamsize xsputn(const char* text, std::streamsize length) override {
        if (isLineOpen.exchange(false) && sharePlace()) std::fputc('\n', stdout);
        std::fflush(stdout);  // what was printed before the error is read before it
        return static_cast<std::streamsize>(std::fwrite(text, 1, static_cast<std::size_t>(length), stderr));
    }
};

}  // namespace

ConsoleOutput::ConsoleOutput(std::string programName, std::function<void()> stopOthers)
    : name(std::move(programName)), beforeEnd(std::move(stopOthers)) {
    static auto* const output = new OutputBuffer;  // the streams outlive all objects
    static auto* const errors = new ErrorBuffer;
    formerOutput = std::cout.rdbuf(output);
    formerErrors = std::cerr.rdbuf(errors);
    owner = getpid();
    if (pipe2(signalPipe, O_CLOEXEC) != 0) return;
    watcher = std::thread([this] { Watch(); });
    for (int signal : endingSignals) {
        if (std::signal(signal, handOn) == SIG_IGN) std::signal(signal, SIG_IGN);  // as nohup wants it
    }
}

ConsoleOutput::~ConsoleOutput() {
    std::cout.rdbuf(formerOutput);
    std::cerr.rdbuf(formerErrors);
    if (!watcher.joinable()) return;
    if (write(signalPipe[1], &programEnds, 1) == 1)
        watcher.join();
    else
        watcher.detach();
}

bool ConsoleOutput::IsWritten() {
    return std::fflush(stdout) == 0 && !std::ferror(stdout);
}

void ConsoleOutput::Watch() {
    constexpr int longestDelay = 200;  // milliseconds
    pollfd received{signalPipe[0], POLLIN, 0};
    while (true) {
        unsigned char signal = programEnds;
        if (poll(&received, 1, longestDelay) <= 0) {
            flush();
        } else if (read(signalPipe[0], &signal, 1) == 1) {
            if (signal == programEnds) return;
            EndBySignal(signal);
        }
    }
}

void ConsoleOutput::EndBySignal(int signal) {
    constexpr int attempts = 100, milliseconds = 10;
    for (int i = 0; i < attempts && !flush(); i++) poll(nullptr, 0, milliseconds);
    removeUnfinishedFiles();
    if (beforeEnd) beforeEnd();
    std::string message =
        (isLineOpen && sharePlace() ? "\n" : "") + name + ": ended by a signal: " + strsignal(signal) + '\n';
    if (write(STDERR_FILENO, message.data(), message.size()) < 0) {
        // Nobody is there to read it.
    }
    std::signal(signal, SIG_DFL);
    kill(getpid(), signal);
    while (true) ::pause();
}

void flushPrinted() {
    if (__fpending(stdout) > 0) std::fflush(stdout);
}

}  // namespace platform
