#include "compiler/module/data_pool.h"

#include <algorithm>
#include <cstring>

static constexpr int16_t tooMuchConstantSpace = -2153;

uint64_t orxDataPool::PrefixKey(const uint8_t* bytes, uint32_t length) {
    uint32_t word = 0;
    std::memcpy(&word, bytes, length);
    return uint64_t{length} << 32 | word;
}

int64_t orxDataPool::FindStored(const uint8_t* bytes, uint32_t length) const {
    auto places = byPrefix.find(PrefixKey(bytes, std::min(length, wordSize)));
    if (places == byPrefix.end()) return -1;
    uint32_t offset = places->second.first;
    do {
        if (length > data.size() - offset) break;
        if (std::memcmp(&data[offset], bytes, length) == 0) return offset;
        offset = nextEqual[offset / wordSize];
    } while (offset);
    return -1;
}

void orxDataPool::IndexFrom(uint32_t offset) {
    nextEqual.resize(data.size() / wordSize);
    for (; offset < data.size(); offset += wordSize) {
        for (uint32_t length = 1; length <= wordSize; length++) {
            auto [entry, isFirst] =
                byPrefix.try_emplace(PrefixKey(&data[offset], length), Places{offset, offset});
            if (isFirst || length < wordSize) continue;
            nextEqual[entry->second.last / wordSize] = offset;
            entry->second.last = offset;
        }
    }
}

int16_t orxDataPool::Add(const void* item, uint32_t length, uint32_t& offset) {
    offset = 0;
    if (length == 0) return 0;
    const auto* bytes = static_cast<const uint8_t*>(item);
    if (int64_t stored = FindStored(bytes, length); stored >= 0) {
        offset = uint32_t(stored);
        return 0;
    }
    uint32_t used = Size(), rounded = (length + wordSize - 1) / wordSize * wordSize;
    uint32_t start = used;
    // An item that ends exactly on a boundary counts as crossing it.
    if (start / blockSize != (start + rounded) / blockSize) {
        if (length > blockSize) return tooMuchConstantSpace;
        start = (start / blockSize + 1) * blockSize;
    }
    data.resize(start + rounded);
    std::memcpy(&data[start], bytes, length);
    IndexFrom(used);
    offset = start;
    return 0;
}

int16_t orxDataPool::AddChecked(const void* bytes, uint32_t length, uint16_t& offset) {
    uint32_t place = 0;
    int16_t error = Add(bytes, length, place);
    offset = uint16_t(place);
    return error || place <= 0xffff ? error : tooMuchConstantSpace;
}
