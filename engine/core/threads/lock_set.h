#pragma once

#include <cstddef>
#include <vector>

#include "core/threads/lock.h"

// The locks that one thread of the operating system holds together. They are entered by ascending address, so
// that two threads that need the same locks never wait for each other.
class LockSet {
public:
    ~LockSet() { ReleaseAll(); }

    bool IsEmpty() const { return locks.empty(); }
    bool IsHeld() const { return held > 0; }
    void Add(ReentrantLock* lock);  // releases the set first
    void AcquireAll();
    void ReleaseAll();

    // Enters one or two locks beside the set, the lower first; the second may be null.
    void AcquireWith(ReentrantLock* first, ReentrantLock* second);

    // Around a call out of a macro: sets the present locks aside, released, and takes them back.
    void Save();
    void Restore();

private:
    struct SavedSet {
        std::vector<ReentrantLock*> locks;
        bool wasHeld;
    };

    void EnterBelow(ReentrantLock* limit);

    std::vector<ReentrantLock*> locks;  // by address; one can stand in it twice
    std::size_t held = 0;               // the first ones are entered
    std::vector<SavedSet> saved;
};
