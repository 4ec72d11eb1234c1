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
    if (length < wordSize) {
        auto places = byPrefix.find(PrefixKey(bytes, length));
        return places == byPrefix.end() ? -1 : int64_t{places->second.first};
    }
    // Texts often begin alike: their rarest word leads to the fewest candidates.
    const Places* rarest = nullptr;
    uint32_t ahead = 0;
    for (uint32_t at = 0; at + wordSize <= length; at += wordSize) {
        auto places = byPrefix.find(PrefixKey(bytes + at, wordSize));
        if (places == byPrefix.end()) return -1;
        if (rarest && places->second.count >= rarest->count) continue;
        rarest = &places->second;
        ahead = at;
    }
    uint32_t place = rarest->first;
    do {
        uint32_t offset = place - ahead;
        if (place >= ahead && length <= Size() - offset && std::memcmp(&data[offset], bytes, length) == 0)
            return offset;
        place = nextEqual[place / wordSize];
    } while (place);
    return -1;
}

void orxDataPool::IndexFrom(uint32_t offset) {
    nextEqual.resize(data.size() / wordSize);
    for (; offset < data.size(); offset += wordSize) {
        for (uint32_t length = 1; length <= wordSize; length++) {
            auto [entry, isFirst] =
                byPrefix.try_emplace(PrefixKey(&data[offset], length), Places{offset, offset, 0});
            entry->second.count++;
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
