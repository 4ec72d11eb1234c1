/*
 * Manages address ranges apart from the memory behind them, and reads /proc for diagnostics. A
 * range is first reserved without access, its pages are then committed and decommitted as needed,
 * and at last the range is released.
 */
#include "platform/memory.h"

#include <sys/mman.h>
#include <unistd.h>

#include <cerrno>
#include <fstream>
#include <sstream>

namespace platform {

Reservation reserveAddresses(std::uintptr_t start, std::size_t bytes) {
    void* wanted = reinterpret_cast<void*>(start);
    void* got = mmap(wanted, bytes, PROT_NONE,
                     MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE | MAP_FIXED_NOREPLACE, -1, 0);
    if (got == wanted) return Reservation::granted;
    // EEXIST means that another mapping overlaps the range, which occupantOf can name.
    if (got == MAP_FAILED) return errno == EEXIST ? Reservation::occupied : Reservation::refused;
    munmap(got, bytes);  // a kernel that doesn't know the flag takes the address as a hint
    return Reservation::occupied;
}

void releaseAddresses(std::uintptr_t start, std::size_t bytes) {
    munmap(reinterpret_cast<void*>(start), bytes);
}

bool commitPages(void* start, std::size_t bytes) {
    return mprotect(start, bytes, PROT_READ | PROT_WRITE) == 0;
}

void decommitPages(void* start, std::size_t bytes) {
    // Dropping the pages comes first and makes a later commit read zeros; mprotect alone would
    // keep the memory and its contents.
    madvise(start, bytes, MADV_DONTNEED);
    mprotect(start, bytes, PROT_NONE);
}

std::string occupantOf(std::uintptr_t start, std::size_t bytes) {
    std::ifstream maps("/proc/self/maps");
    for (std::string line; std::getline(maps, line);) {
        std::istringstream fields(line);
        std::uintptr_t from = 0, to = 0;
        char dash = 0;
        std::string permissions, offset, device, inode, name;
        fields >> std::hex >> from >> dash >> to >> permissions >> offset >> device >> inode >> name;
        // Both ranges exclude their ends, so a mapping that stops exactly at `start` doesn't
        // count.
        if (from < start + bytes && start < to) return name.empty() ? "memory without a name" : name;
    }
    return {};
}

bool hasTakenQuarterOfMemory() {
    long all = 0, present = 0;  // pages
    std::ifstream("/proc/self/statm") >> all >> present;
    // Both sides count pages, so the page size doesn't matter.
    return present > sysconf(_SC_PHYS_PAGES) / 4;
}

}  // namespace platform
