#pragma once

#include "core/instance/instance.h"

// Surrounds a question to the host. A compile releases the names of its instance meanwhile, as the host may
// wait for another thread that needs them. Loading a module keeps them, because its lock comes later in the
// lock order.
class NamesPause {
public:
    explicit NamesPause(orxInstance& instance)
        : pause(instance.moduleLock.IsMine() ? nobodysLock : instance.namesLock) {}

private:
    static inline constinit ReentrantLock nobodysLock;

    LockPause pause;
};
