#pragma once

#include <string>

namespace platform {

// An advisory lock (flock) on a file while it is read, or overwritten in place. Any program can hold such a
// lock, so after a second it goes on without.
class FileLock {
public:
    enum Work { reading, writing };
    FileLock(const std::string& path, Work work);
    ~FileLock();
    FileLock(const FileLock&) = delete;
    FileLock& operator=(const FileLock&) = delete;

private:
    int file;
};

}  // namespace platform
