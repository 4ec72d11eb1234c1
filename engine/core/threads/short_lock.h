#pragma once

#include <atomic>
#include <thread>

#include "platform/threads.h"

// A spin lock for work of a few instructions with little contention. It costs half of a mutex, and next to
// nothing in a process with one thread.
class ShortLock {
public:
    void lock() {
        if (platform::hasOneThread()) return isTaken.store(true, std::memory_order_relaxed);
        while (isTaken.exchange(true, std::memory_order_acquire)) std::this_thread::yield();
    }
    void unlock() { isTaken.store(false, std::memory_order_release); }

private:
    std::atomic<bool> isTaken{false};
};
