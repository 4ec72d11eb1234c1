#pragma once

#include <string>

namespace platform {

// A file without a name in any folder, so that no other user can put something else in its place. It goes
// away with this object.
class MemoryFile {
public:
    MemoryFile();  // throws std::system_error
    ~MemoryFile();
    MemoryFile(MemoryFile&& other) noexcept;
    MemoryFile& operator=(MemoryFile&& other) noexcept;

    std::string Path() const;  // by which this process opens it

private:
    int file;
};

}  // namespace platform
