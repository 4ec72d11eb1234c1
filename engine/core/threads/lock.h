#pragma once

#include <atomic>

#include "core/memory/heap_object.h"

// A lock that its owner, a thread of the operating system, may take again.
class ReentrantLock : public HeapObject {
public:
    constexpr ReentrantLock() = default;

    void Enter();
    bool TryEnter();  // false: another thread has it
    void Leave();
    bool IsMine() const;    // held by the calling thread
    bool IsOthers() const;  // held by another one
    int LeaveAll();         // gives how often the calling thread had entered it

private:
    enum State { Free, Taken, Awaited };  // awaited: leaving wakes another thread

    bool TryTake();
    void Take();
    void GiveBack();

    std::atomic<int> state{Free};
    std::atomic<const void*> owner{nullptr};
    int nesting = 0;
};

// Releases a lock that the calling thread may hold, for as long as this object lives.
class LockPause {
public:
    explicit LockPause(ReentrantLock& heldLock) : lock(heldLock), nesting(heldLock.LeaveAll()) {}
    ~LockPause() {
        for (; nesting > 0; nesting--) lock.Enter();
    }
    LockPause(const LockPause&) = delete;
    LockPause& operator=(const LockPause&) = delete;

private:
    ReentrantLock& lock;
    int nesting;
};

class LockGuard {
public:
    explicit LockGuard(ReentrantLock& heldLock) : lock(heldLock) { lock.Enter(); }
    ~LockGuard() { lock.Leave(); }
    LockGuard(const LockGuard&) = delete;
    LockGuard& operator=(const LockGuard&) = delete;

private:
    ReentrantLock& lock;
};

// Serialises every compile in the process.
inline constinit ReentrantLock compileLock;
// Serialises making and ending instances.
inline constinit ReentrantLock instanceLock;
