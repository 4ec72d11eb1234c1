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

// The cyclic redundancy check of the polynomial 0x1021. It notices every change of a single value.
void RecordBuffer::AddToChecksum(const uint8_t* values, size_t count) {
    for (; count > 0; count--, values++) {
        unsigned high = checksum >> 8 ^ *values;
        high ^= high >> 4;
        checksum = uint16_t(checksum << 8 ^ high << 12 ^ high << 5 ^ high);
    }
}
