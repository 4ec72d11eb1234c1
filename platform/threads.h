#pragma once

#include <sys/single_threaded.h>

namespace platform {

// Whether the process has never had a second thread.
inline bool hasOneThread() {
    return __libc_single_threaded;
}

}  // namespace platform
