#include "reporting/documents/exports/zip_archive.h"

#include <stdexcept>
#include <utility>

#include "platform/checksum.h"
#include "reporting/documents/exports/little_endian.h"

namespace mavik {

// The fields that a file has before its content and once more in the directory.
static std::string fieldsOf(std::string_view name, std::string_view content) {
    constexpr std::uint16_t version = 20, flags = 0, stored = 0, noTime = 0, firstDay = 1 << 5 | 1;
    std::string fields;
    for (std::uint16_t field : {version, flags, stored, noTime, firstDay}) appendNumber(fields, field);
    appendNumber(fields, ~platform::crc32(~0U, content.data(), content.size()));
    for (int size = 0; size < 2; size++) appendNumber(fields, static_cast<std::uint32_t>(content.size()));
    appendNumber(fields, static_cast<std::uint16_t>(name.size()));
    appendNumber(fields, std::uint16_t{0});  // no more fields
    return fields;
}

void ZipArchive::Add(std::string_view name, std::string_view content) {
    std::string fields = fieldsOf(name, content);
    auto place = static_cast<std::uint32_t>(bytes.size());
    directory.append("PK\1\2\24\0", 6).append(fields).append(10, '\0');
    appendNumber(directory, place);
    directory.append(name);
    bytes.append("PK\3\4", 4).append(fields).append(name).append(content);
    count++;
}

std::string ZipArchive::Finish() {
    constexpr std::size_t mostBytes = 0xffffffff;
    if (bytes.size() > mostBytes) throw std::length_error("The file would be larger than 4 GB.");
    auto place = static_cast<std::uint32_t>(bytes.size());
    bytes.append(directory).append("PK\5\6\0\0\0\0", 8);
    for (int copy = 0; copy < 2; copy++) appendNumber(bytes, count);
    appendNumber(bytes, static_cast<std::uint32_t>(directory.size()));
    appendNumber(bytes, place);
    appendNumber(bytes, std::uint16_t{0});  // no comment
    return std::move(bytes);
}

}  // namespace mavik
