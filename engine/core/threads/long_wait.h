#pragma once

#include <functional>

class ReentrantLock;

// Handles events of the host's windows during a long wait. They may live in the same thread, and the user
// halts macros there.
void letWindowsWork();

// Holds a lock that another thread may keep for long. Throws when the macro is halted meanwhile.
class LongLock {
public:
    explicit LongLock(ReentrantLock& lock);
    ~LongLock();
    LongLock(const LongLock&) = delete;

private:
    ReentrantLock& lock;
};

// Does work on another thread. When the macro is halted meanwhile, `interrupt` is called on a third thread
// until the work ends. Returns false when the work doesn't end soon: it then goes on alone, and owns whatever
// it uses.
bool doUnlessHalted(std::function<void()> work, std::function<void()> interrupt = {});
