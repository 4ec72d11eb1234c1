#pragma once

#include <atomic>

#include "core/threads/lock_set.h"

class Interpreter;

// What the engine keeps for each thread of the operating system that uses it.
class ThreadBlock {
public:
    // Of the calling thread, which has one from here until its end.
    static ThreadBlock& Current();

    // Not only while macros run, which they may begin to do at any time.
    static bool AreSeveral() { return count.load(std::memory_order_relaxed) > 1; }

    ThreadBlock();
    ~ThreadBlock() { count--; }
    ThreadBlock(const ThreadBlock&) = delete;
    ThreadBlock& operator=(const ThreadBlock&) = delete;

    // Locks of the running statement, at most two. They replace the locks it holds.
    void TakeStatementLocks(ReentrantLock* one, ReentrantLock* other = nullptr);
    void ReleaseStatementLocks();

    LockSet lockSet;
    Interpreter* run = nullptr;  // the innermost one that this thread works on

private:
    static inline constinit std::atomic<int> count{0};

    ReentrantLock* first = nullptr;  // the lower address
    ReentrantLock* second = nullptr;
};

// Releases the locks of the running call for as long as this object lives.
class CallLocksPause {
public:
    CallLocksPause() : set(ThreadBlock::Current().lockSet), wasHeld(set.IsHeld()) { set.ReleaseAll(); }
    ~CallLocksPause() {
        if (wasHeld) set.AcquireAll();
    }
    CallLocksPause(const CallLocksPause&) = delete;
    CallLocksPause& operator=(const CallLocksPause&) = delete;

private:
    LockSet& set;
    bool wasHeld;
};
