#pragma once

#include <atomic>
#include <thread>

// For work of a few instructions that threads seldom want at the same time: it costs half of a mutex.
class orxShortLock {
public:
    void lock() {
        while (isTaken.exchange(true, std::memory_order_acquire)) std::this_thread::yield();
    }
    void unlock() { isTaken.store(false, std::memory_order_release); }

private:
    std::atomic<bool> isTaken{false};
};
