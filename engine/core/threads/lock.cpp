#include "core/threads/lock.h"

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

void ReentrantLock::Enter() {
    if (!IsMine()) {
        mutex.lock();
        owner.store(&callingThread, std::memory_order_relaxed);
    }
    nesting++;
}

bool ReentrantLock::TryEnter() {
    if (!IsMine()) {
        if (!mutex.try_lock()) return false;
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
    mutex.unlock();
}
