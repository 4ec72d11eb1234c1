#include "core/modules/record_buffer.h"

#include <array>

void RecordBuffer::WriteBytes(const void* source, size_t count) {
    const auto* start = static_cast<const uint8_t*>(source);
    bytes.insert(bytes.end(), start, start + count);
    AddToChecksum(start, count);
}

const uint8_t* RecordBuffer::ReadBytes(size_t count) {
    if (position > bytes.size() || count > Remaining()) {
        damaged = true;
        return nullptr;
    }
    const uint8_t* start = bytes.data() + position;
    position += count;
    AddToChecksum(start, count);
    return start;
}

// Lookup tables for a checksum over eight bytes at once, by the distance of a byte from the last one.
static constexpr auto checksums = [] {
    std::array<std::array<uint16_t, 256>, 8> table{};
    for (unsigned value = 0; value < 256; value++) {
        unsigned high = value ^ value >> 4;
        table[0][value] = uint16_t(high << 12 ^ high << 5 ^ high);
    }
    for (size_t distance = 1; distance < table.size(); distance++)
        for (size_t value = 0; value < 256; value++) {
            uint16_t nearer = table[distance - 1][value];
            table[distance][value] = uint16_t(nearer << 8 ^ table[0][nearer >> 8]);
        }
    return table;
}();

// The cyclic redundancy check of the polynomial 0x1021. It notices every change of a single value.
void RecordBuffer::AddToChecksum(const uint8_t* values, size_t count) {
    unsigned sum = checksum;
    for (; count >= checksums.size(); count -= checksums.size(), values += checksums.size()) {
        sum = checksums[7][values[0] ^ sum >> 8] ^ checksums[6][values[1] ^ (sum & 0xff)] ^
              checksums[5][values[2]] ^ checksums[4][values[3]] ^ checksums[3][values[4]] ^
              checksums[2][values[5]] ^ checksums[1][values[6]] ^ checksums[0][values[7]];
    }
    for (; count > 0; count--, values++) sum = uint16_t(sum << 8) ^ checksums[0][sum >> 8 ^ *values];
    checksum = uint16_t(sum);
}
