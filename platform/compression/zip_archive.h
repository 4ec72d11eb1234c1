#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace platform {

// Packs files into one, piece by piece. Throws a system_error when it can't be written, and a length_error
// for more than 4 GB, which not all programs can read.
class ZipArchive {
public:
    explicit ZipArchive(const std::string& path);
    ~ZipArchive();
    ZipArchive(const ZipArchive&) = delete;

    void BeginFile(const char* name);  // which gets what is written from now on
    void Write(std::string_view piece);
    void Finish();

private:
    void* archive;
    std::uint64_t size = 0;  // of all files, before they are packed
};

}  // namespace platform
