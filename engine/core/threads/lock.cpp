#include "core/threads/lock.h"

#include "platform/threads.h"

// Its address names the calling thread. Statements of macros lock often, so it is where no call has to find
// it.
[[gnu::tls_model("initial-exec")]] static thread_local char callingThread;

bool ReentrantLock::IsMine() const {
    return owner.load(std::memory_order_relaxed) == &callingThread;
}

bool ReentrantLock::IsOthers() const {
    const void* holder = owner.load(std::memory_order_relaxed);
    return holder && holder != &callingThread;
}

// In a process with one thread there is no contention, so the state needs no atomic exchange.
bool ReentrantLock::TryTake() {
    if (platform::hasOneThread()) {
        if (state.load(std::memory_order_relaxed) != Free) return false;
        state.store(Taken, std::memory_order_relaxed);
        return true;
    }
    int expected = Free;
    return state.compare_exchange_strong(expected, Taken, std::memory_order_acquire);
}

void ReentrantLock::Take() {
    if (TryTake()) return;
    while (state.exchange(Awaited, std::memory_order_acquire) != Free) state.wait(Awaited);
}

void ReentrantLock::GiveBack() {
    if (platform::hasOneThread()) return state.store(Free, std::memory_order_release);
    if (state.exchange(Free, std::memory_order_release) == Awaited) state.notify_one();
}

void ReentrantLock::Enter() {
    if (!IsMine()) {
        Take();
        owner.store(&callingThread, std::memory_order_relaxed);
    }
    nesting++;
}

bool ReentrantLock::TryEnter() {
    if (!IsMine()) {
        if (!TryTake()) return false;
        owner.store(&callingThread, std::memory_order_relaxed);
    }
    nesting++;
    return true;
}

int ReentrantLock::LeaveAll() {
    if (!IsMine()) return 0;
    int entered = nesting;
    while (IsMine()) Leave();
    return entered;
}

void ReentrantLock::Leave() {
    if (--nesting > 0) return;
    owner.store(nullptr, std::memory_order_relaxed);
    GiveBack();
}
