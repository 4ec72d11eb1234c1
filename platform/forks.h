#pragma once

// The child of a fork has one thread alone. It would wait for ever for locks that others held, and what they
// were changing is half done.
namespace platform {

// Registers what is called around each fork, or null: first `before`, of all that are registered the last one
// first.
void whenForking(void (*before)(), void (*inParent)(), void (*inChild)());

// For a lock that is never held for long: a fork waits for it, and the child finds whole what it guards. Of
// two that are held together, the inner one is registered first.
template <auto& lock>
struct ForksWaitFor {
    ForksWaitFor() {
        auto unlock = [] { lock.unlock(); };
        whenForking([] { lock.lock(); }, unlock, unlock);
    }
};

// For a function that makes something at its first call, which the child would wait for when another thread
// was making it.
template <auto& make>
struct MadeBeforeForks {
    MadeBeforeForks() {
        auto makeNow = [] {
            try {
                make();
            } catch (...) {  // whoever needs it is told
            }
        };
        whenForking(makeNow, nullptr, nullptr);
    }
};

}  // namespace platform
