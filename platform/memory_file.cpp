/*
 * Owns the descriptor of a file in memory and names it by a path under /proc. A descriptor of -1
 * marks an object that was moved from.
 */
#include "platform/memory_file.h"

#include <sys/mman.h>
#include <unistd.h>

#include <cerrno>
#include <system_error>
#include <utility>

platform::MemoryFile::MemoryFile() : file(memfd_create("orx", MFD_CLOEXEC)) {
    if (file < 0) throw std::system_error(errno, std::generic_category(), "a file in memory");
}

platform::MemoryFile::~MemoryFile() {
    if (file >= 0) close(file);
}

platform::MemoryFile::MemoryFile(MemoryFile&& other) noexcept : file(std::exchange(other.file, -1)) {}

platform::MemoryFile& platform::MemoryFile::operator=(MemoryFile&& other) noexcept {
    // The other object gets the old descriptor, and its destructor closes it.
    std::swap(file, other.file);
    return *this;
}

std::string platform::MemoryFile::Path() const {
    return "/proc/self/fd/" + std::to_string(file);
}
