/*
 * Reads page and memory counts from /proc and gives them in bytes, with free memory also bounded
 * by the limit on this program's address space.
 */
#include "platform/free_memory.h"

#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>
#include <limits>
#include <string>

namespace platform {

namespace {

// The address space of this program, and the part that is in memory.
struct Pages {
    // The zeros remain when the counts can't be read.
    std::size_t all = 0, present = 0;
};

Pages ownPages() {
    Pages pages;
    std::ifstream("/proc/self/statm") >> pages.all >> pages.present;
    return pages;
}

std::size_t bytesIn(std::size_t pages) {
    return pages * static_cast<std::size_t>(sysconf(_SC_PAGESIZE));
}

}  // namespace

std::size_t usedMemory() {
    return bytesIn(ownPages().present);
}

std::size_t freeMemory() {
    // If MemAvailable isn't found, this largest number stays, and only the address space limit can
    // lower it.
    std::size_t free = std::numeric_limits<std::size_t>::max(), kilobytes = 0;
    std::ifstream memory("/proc/meminfo");
    for (std::string name; memory >> name;) {
        if (name != "MemAvailable:") continue;
        memory >> kilobytes;
        free = kilobytes * 1024;
    }
    rlimit space{};
    if (getrlimit(RLIMIT_AS, &space) == 0 && space.rlim_cur != RLIM_INFINITY) {
        std::size_t taken = bytesIn(ownPages().all);
        // The difference is unsigned and would wrap round, so a limit already reached gives 0.
        // With a limit of 1000 MB and 300 MB taken, at most 700 MB are free.
        free = std::min(free, space.rlim_cur > taken ? space.rlim_cur - taken : 0);
    }
    return free;
}

}  // namespace platform
