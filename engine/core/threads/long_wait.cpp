#include "core/threads/long_wait.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <utility>

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/threads/thread.h"

static constexpr std::chrono::milliseconds pollInterval{20};
static constexpr std::chrono::milliseconds betweenInterruptions{200};

static bool isHalted() {
    const orxThread* thread = orxInstance::CurrentThread();
    return thread && thread->haltRequested;
}

struct LongWait::State {
    std::mutex mutex;
    std::function<void()> interrupt;  // empty: the wait is over
    std::atomic<bool> isInterrupted = false;
};

LongWait::LongWait(std::function<void()> interrupt) : thread(orxInstance::CurrentThread()) {
    if (!thread) return;
    state = std::make_shared<State>();
    state->interrupt = std::move(interrupt);
    LockGuard guard(thread->waitLock);
    outer = std::exchange(thread->longWait, state);
    if (thread->haltRequested) Interrupt(state);
}

LongWait::~LongWait() {
    if (!thread) return;
    {
        LockGuard guard(thread->waitLock);
        thread->longWait = std::move(outer);
    }
    std::lock_guard guard(state->mutex);
    state->interrupt = nullptr;
}

void LongWait::Interrupt(std::shared_ptr<State> wait) {
    if (wait->isInterrupted.exchange(true)) return;
    std::thread([wait = std::move(wait)] {
        for (;; std::this_thread::sleep_for(betweenInterruptions)) {
            std::lock_guard guard(wait->mutex);
            if (!wait->interrupt) return;
            wait->interrupt();
        }
    }).detach();
}

LongLock::LongLock(ReentrantLock& wanted) : lock(wanted) {
    while (!lock.TryEnter()) {
        if (isHalted()) throw orxError(ORX_HALTED);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

LongLock::~LongLock() {
    lock.Leave();
}

bool doUnlessHalted(std::function<void()> work) {
    struct Shared {
        std::mutex mutex;
        std::condition_variable ended;
        bool hasEnded = false;
    };
    auto shared = std::make_shared<Shared>();
    std::thread([shared, work = std::move(work)]() mutable {
        try {
            work();
        } catch (...) {  // it has nobody to tell: its result says that it failed
        }
        work = nullptr;  // the caller gets back alone what they shared
        std::lock_guard guard(shared->mutex);
        shared->hasEnded = true;
        shared->ended.notify_all();
    }).detach();
    std::unique_lock guard(shared->mutex);
    while (!shared->ended.wait_for(guard, pollInterval, [&] { return shared->hasEnded; }))
        if (isHalted()) return false;
    return true;
}
