#pragma once

#include "core/instance/instance.h"

// Surrounds a question to the host. A compile lets other threads have the names of its instance meanwhile:
// one of them may be what the host waits for. Who loads a module keeps them, because its lock comes behind
// theirs.
class NamesPause {
public:
    explicit NamesPause(orxInstance& instance)
        : pause(instance.moduleLock.IsMine() ? nobodysLock : instance.namesLock) {}

private:
    static inline constinit ReentrantLock nobodysLock;

    LockPause pause;
};
