#pragma once

#include <cstdint>

class orxInterpreter;
class orxLockSet;

// The variables that the arguments of a call refer to stay locked as long as this object lives; those of the
// statement don't. `selectors` are the operands of the call's MAKE_LOCKLIST, null when it has none.
class orxCallLocks {
public:
    orxCallLocks(const orxInterpreter& interpreter, const uint8_t* selectors);
    ~orxCallLocks();
    orxCallLocks(const orxCallLocks&) = delete;
    orxCallLocks& operator=(const orxCallLocks&) = delete;

private:
    orxLockSet& set;
    bool isUsed = false;
};
