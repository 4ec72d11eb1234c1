#pragma once

#include <cstdint>
#include <ctime>
#include <optional>
#include <string>

namespace platform {

// The status and checksum of a file, to find out later whether it has changed. Its time alone doesn't tell,
// as file systems may count whole seconds.
class FileVersion {
public:
    FileVersion() = default;                        // of a file that is missing
    explicit FileVersion(const std::string& path);  // reads all of it
    // To keep it for another run of the program.
    static FileVersion FromText(const std::string& text);
    std::string Text() const;

    bool IsIn(const std::string& path) const;  // whether the file has the same content

private:
    struct Status {
        std::uint64_t device, number, size;
        std::int64_t modified, changed;  // in nanoseconds
        bool operator==(const Status&) const = default;
    };
    static std::optional<Status> StatusOf(const std::string& path);

    mutable std::optional<Status> status;  // when the content was compared last
    mutable bool isSettled = false;        // each later change gets another time
    std::uint64_t checksum = 0;
};

}  // namespace platform
