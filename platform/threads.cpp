#include "platform/threads.h"

#include <linux/membarrier.h>
#include <pthread.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>

namespace platform {

constinit thread_local StackReserve stackReserve;

void findStackReserve() {
    constexpr std::size_t greatestReserve = 256 * 1024;
    if (stackReserve.size) return;
    pthread_attr_t attributes;
    if (pthread_getattr_np(pthread_self(), &attributes) != 0) return;
    void* start = nullptr;
    std::size_t size = 0;
    if (pthread_attr_getstack(&attributes, &start, &size) == 0)
        stackReserve = {reinterpret_cast<std::uintptr_t>(start), std::min(size / 4, greatestReserve)};
    pthread_attr_destroy(&attributes);
}

void synchroniseThreads() {
    if (hasOneThread()) return;
    syscall(SYS_membarrier, MEMBARRIER_CMD_REGISTER_PRIVATE_EXPEDITED, 0, 0);
    syscall(SYS_membarrier, MEMBARRIER_CMD_PRIVATE_EXPEDITED, 0, 0);
}

}  // namespace platform
