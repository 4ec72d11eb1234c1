#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

// Constants of a module. Items stand at multiples of 4 and never cross a 16 KB boundary; equal bytes are
// stored once, also when they stand inside an older item.
class orxDataPool {
public:
    static constexpr uint32_t blockSize = 0x4000;

    int16_t Add(const void* bytes, uint32_t length, uint32_t& offset);
    int16_t AddChecked(const void* bytes, uint32_t length, uint16_t& offset);  // -2153 past 16 bits
    const uint8_t* Bytes() const { return data.data(); }
    uint32_t Size() const { return uint32_t(data.size()); }

private:
    int64_t FindStored(const uint8_t* bytes, uint32_t length) const;
    std::vector<uint8_t> data;
    std::unordered_multimap<uint64_t, uint32_t> byStart;  // offsets by their first bytes
};
