#pragma once

#include "core/instance/instance.h"

// While a macro computes, text written to its files is buffered, and so is text read ahead. The buffers are
// flushed before other code can see or change the files, and by a statement that begins a few milliseconds
// later.

// Flushes all files of the instance except those that another thread works with.
void flushHeldFiles(orxInstance& instance);

inline void flushFiles(orxInstance& instance) {
    if (instance.holdsFiles.load(std::memory_order_relaxed)) [[unlikely]]
        flushHeldFiles(instance);
}
