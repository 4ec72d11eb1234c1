#pragma once

#include "core/instance/instance.h"

// Makes an instance, and a thread of it, the current ones, and those before it again afterwards.
class CurrentGuard {
public:
    explicit CurrentGuard(orxInstance& instance)
        : CurrentGuard(instance, instance.IsCurrent() ? orxInstance::CurrentThread() : nullptr) {}
    CurrentGuard(orxInstance& instance, orxThread* thread);
    ~CurrentGuard();
    CurrentGuard(const CurrentGuard&) = delete;
    CurrentGuard& operator=(const CurrentGuard&) = delete;

private:
    orxInstance* previous;
    orxThread* previousThread;
    orxInstance* previousLatest;
    orxThread* current;
};
