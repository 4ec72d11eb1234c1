#include "core/threads/long_wait.h"

#include <chrono>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <thread>
#include <utility>

#include "core/errors/error.h"
#include "core/instance/current_guard.h"
#include "core/threads/thread.h"

static constexpr std::chrono::milliseconds pollInterval{20};
static constexpr std::chrono::milliseconds betweenInterruptions{200};
static constexpr std::chrono::milliseconds interruptionTimeout{500};

static bool isHalted() {
    const orxThread* thread = orxInstance::CurrentThread();
    return thread && thread->haltRequested;
}

void letWindowsWork() {
    orxInstance* instance = orxInstance::Current();
    if (!instance) return;
    CurrentGuard guard(*instance);  // they may run other macros
    // What the host throws concerns its windows, and not what is waited for.
    resultOf([&] { return instance->callbacks.desktop.dispatch(instance); });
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

namespace {

// A thread that does one piece of work after another, as it takes long to begin one for each.
class Helper {
public:
    static std::shared_ptr<Helper> Start() {
        auto helper = std::make_shared<Helper>();
        helper->thread = std::thread([helper] { helper->DoAll(); });
        return helper;
    }

    ~Helper() {
        if (thread.joinable()) thread.detach();
    }

    void Begin(std::function<void()> newWork, std::function<void()> newInterrupt) {
        std::lock_guard guard(mutex);
        work = std::move(newWork);
        interrupt = std::move(newInterrupt);
        isBusy = true;
        changed.notify_all();
    }
    bool HasEndedWithin(std::chrono::milliseconds time) {
        std::unique_lock guard(mutex);
        return changed.wait_for(guard, time, [this] { return !isBusy; });
    }
    void Leave() {  // it ends after its work
        thread.detach();
        EndSoon();
    }
    // Drivers clean up after a thread as it ends, which they can't any more while the program ends.
    void End() {
        EndSoon();
        thread.join();
    }
    void InterruptUntilEnd() {
        for (;; std::this_thread::sleep_for(betweenInterruptions)) {
            std::lock_guard guard(interruption);
            if (!interrupt) return;
            interrupt();
        }
    }

private:
    void EndSoon() {
        std::lock_guard guard(mutex);
        isLeft = true;
        changed.notify_all();
    }
    void DoAll() {
        std::unique_lock guard(mutex);
        for (;;) {
            changed.wait(guard, [this] { return isBusy || isLeft; });
            if (!isBusy) return;
            guard.unlock();
            try {
                work();
            } catch (...) {  // the result of the work tells that it failed
            }
            {
                std::lock_guard last(interruption);
                interrupt = nullptr;
            }
            work = nullptr;  // releases what the caller shares with it
            guard.lock();
            isBusy = false;
            changed.notify_all();
        }
    }

    std::mutex mutex, interruption;
    std::condition_variable changed;
    std::function<void()> work, interrupt;
    bool isBusy = false, isLeft = false;
    std::thread thread;
};

// The helper that waits for more work of this thread.
struct IdleHelper {
    ~IdleHelper() {
        if (helper) helper->End();
    }
    std::shared_ptr<Helper> helper;
};
thread_local IdleHelper idle;

}  // namespace

bool doUnlessHalted(std::function<void()> work, std::function<void()> interrupt) {
    std::shared_ptr<Helper> helper = std::exchange(idle.helper, nullptr);
    if (!helper) helper = Helper::Start();
    bool canBeInterrupted = interrupt != nullptr;
    helper->Begin(std::move(work), std::move(interrupt));
    while (!helper->HasEndedWithin(pollInterval)) {
        letWindowsWork();
        if (!isHalted()) continue;
        helper->Leave();
        if (!canBeInterrupted) return false;
        std::thread([helper] { helper->InterruptUntilEnd(); }).detach();
        return helper->HasEndedWithin(interruptionTimeout);
    }
    // Macros that ran meanwhile may have left a helper here.
    if (idle.helper)
        helper->Leave();
    else
        idle.helper = std::move(helper);
    return true;
}
