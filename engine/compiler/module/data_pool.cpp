#include "compiler/module/data_pool.h"

#include <bit>
#include <cstring>

#include "core/errors/message_names.h"

uint32_t DataPool::PrefixKey(const uint8_t* bytes, uint32_t length) {
    uint32_t key = 0;
    std::memcpy(&key, bytes, length);
    return length << 24 | key;
}

// The longest that fit into an item.
const WordRuns& DataPool::LongRuns(uint32_t wordCount) {
    size_t level = size_t(std::bit_width(wordCount)) - 2;
    while (longRuns.size() <= level) longRuns.emplace_back(2u << longRuns.size());
    longRuns[level].Update(data);
    return longRuns[level];
}

int64_t DataPool::FindStored(const uint8_t* bytes, uint32_t length) {
    if (length < wordSize) {
        auto place = byPrefix.find(PrefixKey(bytes, length));
        return place == byPrefix.end() ? -1 : int64_t{place->second};
    }
    // Texts often begin alike: their rarest word leads to the fewest candidates. Where all words are
    // frequent, longer runs tell more.
    constexpr uint32_t manyPlaces = 256;
    const WordRuns* runs = &words;
    WordRuns::Places found = runs->Rarest(bytes, length / wordSize);
    if (found.count > manyPlaces && length >= 2 * wordSize) {
        runs = &LongRuns(length / wordSize);
        found = runs->Rarest(bytes, length / wordSize);
    }
    uint32_t place = found.first;
    for (uint32_t left = found.count; left > 0; left--, place = runs->Next(place)) {
        uint32_t offset = place - found.ahead;
        if (place >= found.ahead && length <= Size() - offset &&
            std::memcmp(&data[offset], bytes, length) == 0)
            return offset;
    }
    return -1;
}

int16_t DataPool::Add(const void* item, uint32_t length, uint32_t& offset) {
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
        if (length > blockSize) return Message::TooMuchConstantSpace;
        start = (start / blockSize + 1) * blockSize;
    }
    data.resize(start + rounded);
    std::memcpy(&data[start], bytes, length);
    words.Update(data);
    for (; used < Size(); used += wordSize)
        for (uint32_t prefix = 1; prefix < wordSize; prefix++)
            byPrefix.try_emplace(PrefixKey(&data[used], prefix), used);
    offset = start;
    return 0;
}

int16_t DataPool::AddChecked(const void* bytes, uint32_t length, uint16_t& offset) {
    uint32_t place = 0;
    int16_t error = Add(bytes, length, place);
    offset = uint16_t(place);
    return error || place <= 0xffff ? error : Message::TooMuchConstantSpace;
}
