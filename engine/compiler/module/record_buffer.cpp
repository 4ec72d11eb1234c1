#include "compiler/module/record_buffer.h"

void orxRecordBuffer::WriteBytes(const void* source, size_t count) {
    const auto* start = static_cast<const uint8_t*>(source);
    bytes.insert(bytes.end(), start, start + count);
}

const uint8_t* orxRecordBuffer::ReadBytes(size_t count) {
    if (position > bytes.size() || count > Remaining()) {
        damaged = true;
        return nullptr;
    }
    const uint8_t* start = bytes.data() + position;
    position += count;
    return start;
}
