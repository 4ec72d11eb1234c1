#pragma once

#include <atomic>
#include <mutex>

#include "core/memory/heap_object.h"

// A lock that its owner, a thread of the operating system, may take again.
class orxLock : public orxHeapObject {
public:
    constexpr orxLock() = default;

    void Enter();
    void Leave();
    bool IsMine() const;  // held by the calling thread

private:
    std::mutex mutex;
    std::atomic<const void*> owner{nullptr};
    int nesting = 0;
};

class orxLockGuard {
public:
    explicit orxLockGuard(orxLock& heldLock) : lock(heldLock) { lock.Enter(); }
    ~orxLockGuard() { lock.Leave(); }
    orxLockGuard(const orxLockGuard&) = delete;
    orxLockGuard& operator=(const orxLockGuard&) = delete;

private:
    orxLock& lock;
};

// Serialises every compile and every registration of a record type in the process.
inline constinit orxLock orxCompileLock;
// Serialises making and ending instances.
inline constinit orxLock orxInstanceLock;
