#pragma once

#include <sys/single_threaded.h>

#include <cstddef>
#include <cstdint>

namespace platform {

// Whether the process has never had a second thread.
inline bool hasOneThread() {
    return __libc_single_threaded;
}

// The end of the calling thread's stack, which is reserved for unwinding a recursion that is too deep.
struct StackReserve {
    std::uintptr_t start = 0;
    std::size_t size = 0;  // 0 until findStackReserve was called
};
[[gnu::tls_model("initial-exec")]] extern constinit thread_local StackReserve stackReserve;

void findStackReserve();

// A memory barrier for all threads of the process (membarrier), so that code which runs often needs none of
// its own.
void synchroniseThreads();

// Whether the stack has reached its reserve. False on a stack that isn't the thread's own.
inline bool isStackShort() {
    auto here = reinterpret_cast<std::uintptr_t>(__builtin_frame_address(0));
    return here - stackReserve.start < stackReserve.size;
}

}  // namespace platform
