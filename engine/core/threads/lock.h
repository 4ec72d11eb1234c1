#pragma once

#include <atomic>
#include <mutex>

#include "core/memory/heap_object.h"

// A lock that its owner, a thread of the operating system, may take again.
class orxLock : public orxHeapObject {
public:
    constexpr orxLock() = default;

    void Enter();
    bool TryEnter();  // false: another thread has it
    void Leave();
    bool IsMine() const;    // held by the calling thread
    bool IsOthers() const;  // held by another one
    int LeaveAll();         // gives how often the calling thread had entered it

private:
    std::mutex mutex;
    std::atomic<const void*> owner{nullptr};
    int nesting = 0;
};

// Lets others have a lock that the calling thread may hold, for as long as this object lives.
class orxLockPause {
public:
    explicit orxLockPause(orxLock& heldLock) : lock(heldLock), nesting(heldLock.LeaveAll()) {}
    ~orxLockPause() {
        for (; nesting > 0; nesting--) lock.Enter();
    }
    orxLockPause(const orxLockPause&) = delete;
    orxLockPause& operator=(const orxLockPause&) = delete;

private:
    orxLock& lock;
    int nesting;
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

// Serialises every compile in the process.
inline constinit orxLock orxCompileLock;
// Serialises making and ending instances.
inline constinit orxLock orxInstanceLock;
