#include "platform/crash_guard.h"

#include <csetjmp>
#include <csignal>
#include <utility>

namespace platform {

namespace {

constexpr int crashes[] = {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT};

// Where this thread goes on. It stands in the thread's first memory, as a handler may not ask for any.
[[gnu::tls_model("initial-exec")]] constinit thread_local sigjmp_buf* wayOut = nullptr;

struct Handlers {
    Handlers() {
        struct sigaction own {};
        own.sa_sigaction = Handle;
        own.sa_flags = SA_SIGINFO | SA_NODEFER;
        for (int signal : crashes) sigaction(signal, &own, &former[signal]);
    }
    ~Handlers() {  // the library goes
        for (int signal : crashes) {
            struct sigaction present {};
            sigaction(signal, nullptr, &present);
            if (present.sa_sigaction == Handle) sigaction(signal, &former[signal], nullptr);
        }
    }

    static void Handle(int signal, siginfo_t* info, void*);

    struct sigaction former[NSIG] = {};
};

Handlers& handlers() {
    static Handlers installed;
    return installed;
}

// Crashes elsewhere are for whoever handled them before: what crashed is done again, or was sent.
void Handlers::Handle(int signal, siginfo_t* info, void*) {
    if (wayOut) siglongjmp(*wayOut, signal);
    sigaction(signal, &handlers().former[signal], nullptr);
    if (info->si_code <= 0) raise(signal);
}

// What the work throws leaves it too.
struct WayOut {
    explicit WayOut(sigjmp_buf& here) : outer(std::exchange(wayOut, &here)) {}
    ~WayOut() { wayOut = outer; }

    sigjmp_buf* const outer;
};

}  // namespace

bool survives(const std::function<void()>& work) {
    handlers();
    sigjmp_buf here;
    const WayOut way(here);
    if (sigsetjmp(here, 0) != 0) return false;
    work();
    return true;
}

}  // namespace platform
