#pragma once

#include <functional>

class ReentrantLock;

// For whoever waits for long. The host's windows may live in the same thread: if they stood still, nobody
// could halt the macro.
void letWindowsWork();

// Holds a lock that others may have for long. Throws the halt that comes meanwhile.
class LongLock {
public:
    explicit LongLock(ReentrantLock& lock);
    ~LongLock();
    LongLock(const LongLock&) = delete;

private:
    ReentrantLock& lock;
};

// Does work on another thread. When the macro is halted meanwhile, `interrupt` is called, on a third one and
// until the work ends. Work that doesn't end soon goes on alone: false then, and whatever it uses is its own.
bool doUnlessHalted(std::function<void()> work, std::function<void()> interrupt = {});
