#include "platform/console_output.h"

#include <fcntl.h>
#include <poll.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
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

}  // namespace

ConsoleOutput::ConsoleOutput(std::string programName) : name(std::move(programName)) {
    owner = getpid();
    if (pipe2(signalPipe, O_CLOEXEC) != 0) return;
    watcher = std::thread([this] { Watch(); });
    for (int signal : endingSignals) {
        if (std::signal(signal, handOn) == SIG_IGN) std::signal(signal, SIG_IGN);  // as nohup wants it
    }
}

ConsoleOutput::~ConsoleOutput() {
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
    std::string message = name + ": ended by a signal: " + strsignal(signal) + '\n';
    if (write(STDERR_FILENO, message.data(), message.size()) < 0) {
        // Nobody is there to read it.
    }
    std::signal(signal, SIG_DFL);
    kill(getpid(), signal);
    while (true) ::pause();
}

}  // namespace platform
