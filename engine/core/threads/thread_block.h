#pragma once

#include "core/threads/lock_set.h"

// What the engine keeps for each thread of the operating system that runs macros.
class orxThreadBlock {
public:
    static orxThreadBlock& Current();  // of the calling thread

    // Locks of the running statement, at most two. They replace those it holds.
    void TakeStatementLocks(orxLock* one, orxLock* other = nullptr);
    void ReleaseStatementLocks();

    orxLockSet lockSet;

private:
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
