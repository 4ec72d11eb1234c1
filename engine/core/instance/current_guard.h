#pragma once

#include "core/instance/instance.h"

// Makes an instance and one of its threads current, and restores the former ones at the end.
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
