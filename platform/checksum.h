#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

namespace platform {

inline constexpr std::array<std::uint32_t, 256> crcTable = [] {
    std::array<std::uint32_t, 256> table{};
    for (std::uint32_t byte = 0; byte < 256; byte++) {
        std::uint32_t crc = byte;
        for (int bit = 0; bit < 8; bit++) crc = crc & 1 ? crc >> 1 ^ 0xedb88320 : crc >> 1;
        table[byte] = crc;
    }
    return table;
}();

// Adds bytes to a checksum, which is 0 at first. It is the CRC-32 of zip archives, but without their
// inversion of all bits at the start and at the end.
inline std::uint32_t crc32(std::uint32_t crc, const void* bytes, std::size_t count) {
    const auto* byte = static_cast<const std::uint8_t*>(bytes);
    for (; count > 0; count--) crc = crcTable[(crc ^ *byte++) & 0xff] ^ crc >> 8;
    return crc;
}

}  // namespace platform
