#pragma once

#include <cstdint>
#include <vector>

#include "core/memory/cells.h"

// The payload of one record of a module file. Values stand at multiples of their size.
class RecordBuffer {
public:
    template <class Value>
    void Write(Value value) {
        Align(sizeof(Value));
        WriteBytes(&value, sizeof(Value));
    }
    void WriteBytes(const void* source, size_t count);
    void Clear() { bytes.clear(), position = 0; }

    // Reading past the end gives zeros and marks the record as damaged.
    void Load(std::vector<uint8_t> payload) { bytes = std::move(payload), position = 0, damaged = false; }
    template <class Value>
    Value Read() {
        position = (position + sizeof(Value) - 1) / sizeof(Value) * sizeof(Value);
        const uint8_t* at = ReadBytes(sizeof(Value));
        return at ? readAt<Value>(at) : Value{};
    }
    const uint8_t* ReadBytes(size_t count);  // null past the end
    size_t Remaining() const { return bytes.size() - position; }
    bool IsDamaged() const { return damaged; }

    const std::vector<uint8_t>& Bytes() const { return bytes; }

    // Of all values written, or read, since the buffer was made. Padding doesn't count.
    uint16_t Checksum() const { return checksum; }
    uint16_t PaddingAt(size_t place) const {  // 0 past the end
        return place + 2 <= bytes.size() ? readAt<uint16_t>(&bytes[place]) : uint16_t{0};
    }

private:
    void AddToChecksum(const uint8_t* values, size_t count);
    void Align(size_t size) { bytes.resize((bytes.size() + size - 1) / size * size); }

    std::vector<uint8_t> bytes;
    size_t position = 0;
    bool damaged = false;
    uint16_t checksum = 0;
};
