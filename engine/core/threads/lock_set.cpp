/*
 * Keeps locks sorted by address and enters them from the front, so `held` alone tells which ones
 * are entered; releasing goes backwards from there.
 */
#include "core/threads/lock_set.h"

#include <algorithm>
#include <functional>
#include <utility>

static bool isBelow(const ReentrantLock* one, const ReentrantLock* other) {
    return std::less<>()(one, other);
}

void LockSet::Add(ReentrantLock* lock) {
    // An insertion would shift the entries that `held` counts.
    ReleaseAll();
    locks.insert(std::lower_bound(locks.begin(), locks.end(), lock, isBelow), lock);
}

void LockSet::AcquireAll() {
    for (; held < locks.size(); held++) locks[held]->Enter();
}

void LockSet::ReleaseAll() {
    while (held > 0) locks[--held]->Leave();
}

void LockSet::EnterBelow(ReentrantLock* limit) {
    for (; held < locks.size() && isBelow(locks[held], limit); held++) locks[held]->Enter();
}

void LockSet::AcquireWith(ReentrantLock* first, ReentrantLock* second) {
    bool wasHeld = held > 0;
    for (ReentrantLock* lock : {first, second}) {
        if (!lock) continue;
        // Waiting for a lower lock while holding a higher one would break the order, so higher
        // ones are left first, unless the thread has the wanted lock already. With locks at 10 and
        // 30 held, asking for 20 leaves 30, enters 20 and then 30 again.
        if (wasHeld) {
            while (held > 0 && !lock->IsMine() && isBelow(lock, locks[held - 1])) locks[--held]->Leave();
            EnterBelow(lock);
        }
        lock->Enter();
    }
    if (wasHeld) AcquireAll();
}

void LockSet::Save() {
    // Read before ReleaseAll, which sets `held` to 0.
    bool wasHeld = held > 0;
    ReleaseAll();
    saved.push_back({locks, wasHeld});
}

void LockSet::Restore() {
    ReleaseAll();
    bool wasHeld = saved.back().wasHeld;
    locks.assign(saved.back().locks.begin(), saved.back().locks.end());  // most often none: keeps the memory
    saved.pop_back();
    if (wasHeld) AcquireAll();
}
