#pragma once

#include <sys/single_threaded.h>

#include <cstddef>
#include <cstdint>

namespace platform {

// Whether the process has never had a second thread.
inline bool hasOneThread() {
    return __libc_single_threaded;
}

// The part of the calling thread's stack that is kept for whatever has to end a recursion.
struct StackReserve {
    std::uintptr_t start = 0;
    std::size_t size = 0;  // 0 until findStackReserve was called
};
[[gnu::tls_model("initial-exec")]] extern constinit thread_local StackReserve stackReserve;

void findStackReserve();

// Every thread has written what it was to write before this, and sees what was written before it. A barrier
// for all of them, so that those which work all the time need none.
void synchroniseThreads();

// False on a stack that isn't the thread's own.
inline bool isStackShort() {
    auto here = reinterpret_cast<std::uintptr_t>(__builtin_frame_address(0));
    return here - stackReserve.start < stackReserve.size;
}

}  // namespace platform
