/*
 * Saves the thread's lock set at most once, adds the locks that the selectors choose, and acquires
 * them together; an unused set isn't saved.
 */
#include "interp/calls/call_locks.h"

#include "interp/ops/statement_lock.h"

void CallLocks::Take(const Interpreter& interpreter, const uint8_t* selectors) {
    auto use = [this] {
        if (!isUsed) set.Save();
        isUsed = true;
    };
    if (!set.IsEmpty()) use();
    for (uint8_t selector : lockSelectors(selectors)) {
        ReentrantLock* lock = selectedLock(interpreter, selector);
        if (!lock) continue;
        use();
        set.Add(lock);
    }
    if (isUsed) set.AcquireAll();
}
