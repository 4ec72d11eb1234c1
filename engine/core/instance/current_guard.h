#pragma once

#include "core/instance/instance.h"

// Makes an instance, and a thread of it, the current ones, and those before it again afterwards.
class orxCurrentGuard {
public:
    explicit orxCurrentGuard(orxInstance& instance)
        : orxCurrentGuard(instance, instance.IsCurrent() ? orxInstance::CurrentThread() : nullptr) {}
    orxCurrentGuard(orxInstance& instance, orxThread* thread);
    ~orxCurrentGuard();
    orxCurrentGuard(const orxCurrentGuard&) = delete;
    orxCurrentGuard& operator=(const orxCurrentGuard&) = delete;

private:
    orxInstance* previous;
    orxThread* previousThread;
    orxInstance* previousLatest;
    orxThread* current;
};
