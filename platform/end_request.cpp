/*
 * Moves the reaction to a signal out of its handler: the handler writes the signal's number to a
 * pipe, and ordinary code reads it there and may then save, lock and allocate. awaitEndRequest()
 * makes the pipe, so it comes before endAsRequested().
 */
#include "platform/end_request.h"

#include <fcntl.h>
#include <poll.h>
#include <unistd.h>

#include <csignal>
#include <thread>
#include <utility>

#include "platform/file_replacement.h"

namespace platform {

static int requests[2] = {-1, -1};

// The alarm ends a program that doesn't react. Only async-signal-safe functions may be called here.
static void handOn(int signal) {
    constexpr unsigned secondsToKeepWork = 6;
    alarm(secondsToKeepWork);
    const auto number = static_cast<unsigned char>(signal);
    if (write(requests[1], &number, 1) != 1) _exit(128 + signal);
}

static void handOnUnlessIgnored(int signal) {
    // The former handler is known only after the change, so an ignored signal, such as SIGHUP
    // under nohup, is set back.
    if (std::signal(signal, handOn) == SIG_IGN) std::signal(signal, SIG_IGN);
}

int awaitEndRequest() {
    if (requests[0] == -1 && pipe2(requests, O_CLOEXEC | O_NONBLOCK) != 0) return -1;
    for (int signal : {SIGTERM, SIGINT}) handOnUnlessIgnored(signal);
    return requests[0];
}

void endAsRequested() {
    unsigned char signal = 0;
    if (read(requests[0], &signal, 1) != 1) return;
    std::signal(signal, SIG_DFL);
    std::raise(signal);
}

void stopWorkBeforeEnd(std::function<void()> stopOthers) {
    pollfd request{awaitEndRequest(), POLLIN, 0};
    if (request.fd == -1) return;
    handOnUnlessIgnored(SIGHUP);  // the terminal is closed
    std::thread([request, stopOthers = std::move(stopOthers)]() mutable {
        while (poll(&request, 1, -1) != 1) {
        }
        // This keeps the lock that a new FileReplacement needs, so none can begin a temporary file
        // afterwards.
        removeUnfinishedFiles();
        stopOthers();
        endAsRequested();
    }).detach();
}

}  // namespace platform
