#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

// Constants of a module. Items stand at multiples of 4 and never cross a 16 KB boundary; equal bytes are
// stored once, also when they stand inside older items.
class DataPool {
public:
    static constexpr uint32_t blockSize = 0x4000;

    int16_t Add(const void* bytes, uint32_t length, uint32_t& offset);
    int16_t AddChecked(const void* bytes, uint32_t length,
                       uint16_t& offset);  // TooMuchConstantSpace past 16 bits
    const uint8_t* Bytes() const { return data.data(); }
    uint32_t Size() const { return uint32_t(data.size()); }

private:
    static constexpr uint32_t wordSize = 4;

    int64_t Find(const uint8_t* bytes, uint32_t length) const;  // -1: they are nowhere

    std::vector<uint8_t> data;
    std::unordered_map<uint32_t, std::vector<uint32_t>> placesOfWord;  // offsets, the lowest first
};
