#pragma once

#include <functional>
#include <memory>

class ReentrantLock;
class orxThread;

// While a macro waits for somebody who doesn't look for a halt. Whoever halts the macro has `interrupt`
// called, on another thread and until this object is gone: the call that it ends may only be about to begin.
class LongWait {
public:
    explicit LongWait(std::function<void()> interrupt);
    ~LongWait();
    LongWait(const LongWait&) = delete;

    struct State;
    static void Interrupt(std::shared_ptr<State> wait);

private:
    orxThread* thread;  // null: no macro waits
    std::shared_ptr<State> state, outer;
};

// Holds a lock that others may have for long. Throws the halt that comes meanwhile.
class LongLock {
public:
    explicit LongLock(ReentrantLock& lock);
    ~LongLock();
    LongLock(const LongLock&) = delete;

private:
    ReentrantLock& lock;
};

// Does work on a thread of its own, which goes on alone when the macro is halted: false then.
bool doUnlessHalted(std::function<void()> work);
