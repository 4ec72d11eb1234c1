#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

// Constants of a module. Items stand at multiples of 4 and never cross a 16 KB boundary; equal bytes are
// stored once, also when they stand inside older items.
class orxDataPool {
public:
    static constexpr uint32_t blockSize = 0x4000;

    int16_t Add(const void* bytes, uint32_t length, uint32_t& offset);
    int16_t AddChecked(const void* bytes, uint32_t length, uint16_t& offset);  // -2153 past 16 bits
    const uint8_t* Bytes() const { return data.data(); }
    uint32_t Size() const { return uint32_t(data.size()); }

private:
    static constexpr uint32_t wordSize = 4;

    static uint64_t PrefixKey(const uint8_t* bytes, uint32_t length);
    int64_t FindStored(const uint8_t* bytes, uint32_t length) const;
    void IndexFrom(uint32_t offset);

    std::vector<uint8_t> data;
    // Offsets by what stands there. For whole words `nextEqual` leads from each to the next one.
    struct Places {
        uint32_t first, last, count;
    };
    std::unordered_map<uint64_t, Places> byPrefix;
    std::vector<uint32_t> nextEqual;  // by word; 0 ends it
};
