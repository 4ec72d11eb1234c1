#pragma once

#include <cstdint>

#include "core/threads/thread_block.h"

class orxInterpreter;

// The variables that the arguments of a call refer to stay locked as long as this object lives; those of the
// statement don't. `selectors` are the operands of the call's MAKE_LOCKLIST, null when it has none.
class orxCallLocks {
public:
    orxCallLocks(const orxInterpreter& interpreter, const uint8_t* selectors)
        : set(orxThreadBlock::Current().lockSet) {
        if (selectors || !set.IsEmpty()) Take(interpreter, selectors);
    }
    ~orxCallLocks() {
        if (isUsed) set.Restore();
    }
    orxCallLocks(const orxCallLocks&) = delete;
    orxCallLocks& operator=(const orxCallLocks&) = delete;

private:
    void Take(const orxInterpreter& interpreter, const uint8_t* selectors);

    orxLockSet& set;
    bool isUsed = false;
};
