#pragma once

#include <algorithm>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <string>
#include <system_error>
#include <vector>

#include "platform/files.h"

namespace platform {

enum class FileCreation { never, whenMissing, alwaysEmpty };

// An open file with sharing modes and region locks, which apply to the other open files of this process.
// Errors: std::errc{} is none, not_a_directory a missing folder in the path, and permission_denied what
// another open file forbids.
class SharedFile {
public:
    struct Sharing {
        bool read = true;
        bool write = true;
    };
    struct Transfer {
        std::size_t count = 0;  // below what was asked for: the end of the file, or no more room
        std::errc error{};
    };

    SharedFile() = default;
    ~SharedFile() { Close(); }
    SharedFile(const SharedFile&) = delete;
    SharedFile& operator=(const SharedFile&) = delete;

    // An existing file that is opened for writing can be read too, where its permissions allow it.
    std::errc Open(const std::string& path, FileAccess access, Sharing sharing, FileCreation creation);
    bool Close();  // false: what was written may be lost

    int Handle() const { return file; }
    bool IsSameAs(const std::string& path) const;           // by whatever name
    bool WasOpenedTwice() const { return wasOpenedTwice; }  // this process had the same file open once more
    std::int64_t Size() const;
    std::int64_t SizeWhenOpened() const { return sizeWhenOpened; }
    // False when the disk is nearly full, or files can't grow as long as that.
    bool HasRoomUntil(std::int64_t end) const;

    Transfer Read(std::int64_t position, void* buffer, std::size_t count) const;
    Transfer Write(std::int64_t position, const void* bytes, std::size_t count) const;
    // At the present end of the file, which other programs may have moved.
    Transfer Append(const void* bytes, std::size_t count) const;

    // For pipes and terminals, which have no positions. They transfer what they can without blocking; the
    // error is operation_would_block when that is nothing. A read of 0 bytes without an error is the end.
    bool IsStream() const { return stream; }
    Transfer ReadNext(void* buffer, std::size_t count) const;
    Transfer WriteNext(const void* bytes, std::size_t count) const;

    // Only a region that was locked whole can be unlocked.
    std::errc Lock(std::int64_t start, std::int64_t length);
    std::errc Unlock(std::int64_t start, std::int64_t length);

private:
    struct Region {
        std::int64_t start;
        std::int64_t length;
        bool operator==(const Region&) const = default;
        bool Overlaps(const Region& other) const {
            return std::max(start, other.start) < std::min(start + length, other.start + other.length);
        }
    };

    std::errc Share(FileAccess wanted, Sharing allowed);
    bool LocksRegion(const Region& region) const;
    bool IsLockedByOthers(const Region& region) const;

    int file = -1;
    bool stream = false;
    std::uint64_t device = 0;
    std::uint64_t number = 0;  // on the device
    std::int64_t sizeWhenOpened = 0;
    FileAccess access = FileAccess::read;
    Sharing sharing;
    std::atomic<bool> wasOpenedTwice = false;
    std::vector<Region> locks;
};

// Returns when a stream can be read or written, or the time is over.
void waitForStream(int handle, FileAccess access, int milliseconds);

}  // namespace platform
