#pragma once

#include <cstdint>
#include <string>

namespace platform {

// Tells whether another program has changed a file: then its number on the disk (inode), its size or the time
// of its last change is another one.
class FileVersion {
public:
    FileVersion() = default;  // of a file that is missing
    explicit FileVersion(const std::string& path);
    // To keep it for another run of the program.
    static FileVersion FromText(const std::string& text);
    std::string Text() const;

    bool operator==(const FileVersion&) const = default;

private:
    std::uint64_t number = 0, size = 0;
    std::int64_t modified = 0;  // in nanoseconds
};

}  // namespace platform
