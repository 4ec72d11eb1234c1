#pragma once

#include <cstdint>

#include "core/threads/thread_block.h"

class Interpreter;

// The variables that the arguments of a call refer to stay locked as long as this object lives; those of the
// statement don't. `selectors` are the operands of the call's MAKE_LOCKLIST, null when it has none.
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
