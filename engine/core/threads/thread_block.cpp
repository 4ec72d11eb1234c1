/*
 * Creates the block of an operating system thread at its first use and holds the locks of the
 * running statement there. Two locks are ordered by address, so that threads wanting the same pair
 * don't wait for each other in a circle.
 */
#include "core/threads/thread_block.h"

#include <functional>
#include <utility>

#include "core/instance/context.h"
#include "platform/threads.h"

ThreadBlock& ThreadBlock::Current() {
    [[gnu::tls_model("initial-exec")]] static thread_local ThreadBlock block;
    return block;
}

// Runs that were alone have to know from here on that they aren't.
ThreadBlock::ThreadBlock() {
    // The first block finds 0 and skips this.
    if (count++ > 0) platform::synchroniseThreads();
}

void ThreadBlock::TakeStatementLocks(ReentrantLock* one, ReentrantLock* other) {
    ReleaseStatementLocks();
    // A single lock ends up in `one`, whichever argument it came in, so null there means that both
    // are null.
    if (!one || (other && std::less<>()(other, one))) std::swap(one, other);
    if (!one) return;
    lockSet.AcquireWith(one, other);
    first = one;
    second = other;
}

void ThreadBlock::ReleaseStatementLocks() {
    if (second) std::exchange(second, nullptr)->Leave();
    if (first) std::exchange(first, nullptr)->Leave();
}

ORX_ERROR OrxLockParam(orxContext* context, int16_t command) {
    if (!context) return Message::BadContext;
    if (!context->Thread()) return Message::RequestNotApplicable;
    LockSet& locks = ThreadBlock::Current().lockSet;
    switch (command) {
        case 1: locks.AcquireAll(); return 0;
        case 2: locks.ReleaseAll(); return 0;
        default: return Message::BadLockCommand;
    }
}

ORX_ERROR OrxLockVariable() {
    return 0;
}
