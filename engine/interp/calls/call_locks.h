#pragma once

#include <cstdint>

#include "core/threads/thread_block.h"

class Interpreter;

// Locks the variables that are passed by reference during a call, in place of those that the statement has
// locked. `selectors` are the operands of the call's MAKE_LOCKLIST, or null.
class CallLocks {
public:
    CallLocks(const Interpreter& interpreter, const uint8_t* selectors)
        : set(ThreadBlock::Current().lockSet) {
        if (selectors || !set.IsEmpty()) Take(interpreter, selectors);
    }
    ~CallLocks() {
        if (isUsed) set.Restore();
    }
    CallLocks(const CallLocks&) = delete;
    CallLocks& operator=(const CallLocks&) = delete;

private:
    void Take(const Interpreter& interpreter, const uint8_t* selectors);

    LockSet& set;
    bool isUsed = false;
};
