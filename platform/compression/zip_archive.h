#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace platform {

// Writes a zip archive. Throws a system_error when it can't be written, and a length_error for contents of
// more than 4 GB, for which minizip 1.1 writes wrong sizes.
class ZipArchive {
public:
    explicit ZipArchive(const std::string& path);
    ~ZipArchive();
    ZipArchive(const ZipArchive&) = delete;

    void BeginFile(const char* name);  // ends the one before
    void Write(std::string_view piece);
    void Finish();

private:
    void* archive;
    std::uint64_t size = 0;  // of all contents, uncompressed
};

}  // namespace platform
