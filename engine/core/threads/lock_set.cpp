#include "core/threads/lock_set.h"

#include <algorithm>
#include <functional>
#include <utility>

static bool isBelow(const orxLock* one, const orxLock* other) {
    return std::less<>()(one, other);
}

void orxLockSet::Add(orxLock* lock) {
    ReleaseAll();
    locks.insert(std::lower_bound(locks.begin(), locks.end(), lock, isBelow), lock);
}

void orxLockSet::AcquireAll() {
    for (; held < locks.size(); held++) locks[held]->Enter();
}

void orxLockSet::ReleaseAll() {
    while (held > 0) locks[--held]->Leave();
}

void orxLockSet::EnterBelow(orxLock* limit) {
    for (; held < locks.size() && isBelow(locks[held], limit); held++) locks[held]->Enter();
}

void orxLockSet::AcquireWith(orxLock* first, orxLock* second) {
    bool wasHeld = held > 0;
    for (orxLock* lock : {first, second}) {
        if (!lock) continue;
        if (wasHeld) {
            while (held > 0 && !lock->IsMine() && isBelow(lock, locks[held - 1])) locks[--held]->Leave();
            EnterBelow(lock);
        }
        lock->Enter();
    }
    if (wasHeld) AcquireAll();
}

void orxLockSet::Save() {
    bool wasHeld = held > 0;
    ReleaseAll();
    saved.push_back({locks, wasHeld});
}

void orxLockSet::Restore() {
    ReleaseAll();
    bool wasHeld = saved.back().wasHeld;
    locks.assign(saved.back().locks.begin(), saved.back().locks.end());  // most often none: keeps the memory
    saved.pop_back();
    if (wasHeld) AcquireAll();
}
