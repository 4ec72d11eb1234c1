#pragma once

#include <cstdint>
#include <ctime>
#include <optional>
#include <string>

namespace platform {

// What a file held at one moment, to tell later whether it still does. Times alone can't tell: disks may
// count whole seconds, and others may save twice within one.
class FileVersion {
public:
    FileVersion() = default;                        // of a file that is missing
    explicit FileVersion(const std::string& path);  // reads all of it
    // To know it again in another run of the program.
    static FileVersion FromText(const std::string& text);
    std::string Text() const;

    bool IsIn(const std::string& path) const;  // with the same content, whoever has written it

private:
    struct Status {
        std::uint64_t device, number, size;
        std::int64_t modified, changed;  // in nanoseconds
        bool operator==(const Status&) const = default;
    };
    static std::optional<Status> StatusOf(const std::string& path);

    mutable std::optional<Status> status;  // with which the content was seen last
    mutable bool isSettled = false;        // a later change would show in the status
    std::uint64_t checksum = 0;
};

}  // namespace platform
