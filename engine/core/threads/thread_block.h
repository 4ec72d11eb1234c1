#pragma once

#include <atomic>

#include "core/threads/lock_set.h"

class orxInterpreter;

// What the engine keeps for each thread of the operating system that uses it.
class orxThreadBlock {
public:
    // Of the calling thread, which has one from here until its end.
    static orxThreadBlock& Current();

    // Not only while macros run, which they may begin to do at any time.
    static bool AreSeveral() { return count.load(std::memory_order_relaxed) > 1; }

    orxThreadBlock();
    ~orxThreadBlock() { count--; }
    orxThreadBlock(const orxThreadBlock&) = delete;
    orxThreadBlock& operator=(const orxThreadBlock&) = delete;

    // Locks of the running statement, at most two. They replace those it holds.
    void TakeStatementLocks(orxLock* one, orxLock* other = nullptr);
    void ReleaseStatementLocks();

    orxLockSet lockSet;
    orxInterpreter* run = nullptr;  // the innermost one that this thread works on

private:
    static inline constinit std::atomic<int> count{0};

    orxLock* first = nullptr;  // the lower address
    orxLock* second = nullptr;
};

// Gives the locks that the running call holds to others, for as long as this object lives.
class orxCallLocksPause {
public:
    orxCallLocksPause() : set(orxThreadBlock::Current().lockSet), wasHeld(set.IsHeld()) { set.ReleaseAll(); }
    ~orxCallLocksPause() {
        if (wasHeld) set.AcquireAll();
    }
    orxCallLocksPause(const orxCallLocksPause&) = delete;
    orxCallLocksPause& operator=(const orxCallLocksPause&) = delete;

private:
    orxLockSet& set;
    bool wasHeld;
};
