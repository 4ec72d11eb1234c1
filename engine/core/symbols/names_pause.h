#pragma once

#include "core/instance/instance.h"

// Surrounds a question to the host. A compile lets other threads have the names of its instance meanwhile:
// one of them may be what the host waits for. Who loads a module keeps them, because its lock comes behind
// theirs.
class orxNamesPause {
public:
    explicit orxNamesPause(orxInstance& instance)
        : pause(instance.moduleLock.IsMine() ? nobodysLock : instance.namesLock) {}

private:
    static inline constinit orxLock nobodysLock;

    orxLockPause pause;
};
