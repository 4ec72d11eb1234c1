#pragma once

#include "core/instance/instance.h"

// While a macro computes, what it has written to its files waits in memory, and so does what it has read
// ahead. Whatever lets others see the files or change them flushes that first, and so does a statement that
// begins a few milliseconds later.

// Of all files of the instance, but for those that another thread works with.
void flushHeldFiles(orxInstance& instance);

inline void flushFiles(orxInstance& instance) {
    if (instance.holdsFiles.load(std::memory_order_relaxed)) [[unlikely]]
        flushHeldFiles(instance);
}
