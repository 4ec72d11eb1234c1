#pragma once

#include <string>

namespace platform {

// A file in memory (memfd), which exists as long as this object.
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
