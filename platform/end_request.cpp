#include "platform/end_request.h"

#include <fcntl.h>
#include <unistd.h>

#include <csignal>

namespace platform {

static int requests[2] = {-1, -1};

// Nothing else is allowed in here. The alarm ends a program that is too busy to hear of it.
static void handOn(int signal) {
    constexpr unsigned secondsToKeepWork = 3;
    alarm(secondsToKeepWork);
    const auto number = static_cast<unsigned char>(signal);
    if (write(requests[1], &number, 1) != 1) _exit(128 + signal);
}

int awaitEndRequest() {
    if (requests[0] == -1 && pipe2(requests, O_CLOEXEC | O_NONBLOCK) != 0) return -1;
    constexpr int endingSignals[] = {SIGTERM, SIGINT};
    for (int signal : endingSignals)
        if (std::signal(signal, handOn) == SIG_IGN) std::signal(signal, SIG_IGN);
    return requests[0];
}

void endAsRequested() {
    unsigned char signal = 0;
    if (read(requests[0], &signal, 1) != 1) return;
    std::signal(signal, SIG_DFL);
    std::raise(signal);
}

}  // namespace platform
