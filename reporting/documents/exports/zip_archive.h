#pragma once

#include <cstdint>
#include <ostream>
#include <string>
#include <string_view>

#include "platform/compression/deflater.h"

namespace reporting {

// Packs files into one. The stream must be one that can go back to an earlier place.
class ZipArchive {
public:
    explicit ZipArchive(std::ostream& file) : output(file) {}

    // A file comes piece by piece, between its name and its end.
    void BeginFile(std::string_view name);
    void Write(std::string_view piece);
    void EndFile();  // throws a length_error when the archive is too large

    void Add(std::string_view name, std::string_view content);
    void Finish();

private:
    std::string FieldsOf(std::string_view name) const;
    void WritePacked(const std::string& bytes);

    std::ostream& output;
    std::string directory, fileName;
    platform::Deflater deflater;
    std::uint64_t place = 0, fileStart = 0, packedSize = 0, fileSize = 0;
    std::uint32_t checksum = 0;
    std::uint16_t count = 0;
};

}  // namespace reporting
