#include "compiler/module/data_pool.h"

#include <cstring>

#include "core/errors/message_names.h"
#include "core/memory/cells.h"

int64_t DataPool::Find(const uint8_t* bytes, uint32_t length) const {
    auto isAt = [&](uint32_t offset) {
        return length <= Size() - offset && std::memcmp(&data[offset], bytes, length) == 0;
    };
    if (length < wordSize) {
        for (uint32_t offset = 0; offset < Size(); offset += wordSize)
            if (isAt(offset)) return offset;
        return -1;
    }
    // Texts often begin or end alike, so the rarest word leads to the fewest places.
    const std::vector<uint32_t>* places = nullptr;
    uint32_t ahead = 0;
    for (uint32_t at = 0; at + wordSize <= length; at += wordSize) {
        auto found = placesOfWord.find(readAt<uint32_t>(bytes + at));
        if (found == placesOfWord.end()) return -1;
        if (places && found->second.size() >= places->size()) continue;
        places = &found->second;
        ahead = at;
    }
    for (uint32_t place : *places)
        if (place >= ahead && isAt(place - ahead)) return place - ahead;
    return -1;
}

int16_t DataPool::Add(const void* item, uint32_t length, uint32_t& offset) {
    offset = 0;
    if (length == 0) return 0;
    const auto* bytes = static_cast<const uint8_t*>(item);
    if (int64_t stored = Find(bytes, length); stored >= 0) {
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
    for (; used < Size(); used += wordSize) placesOfWord[readAt<uint32_t>(&data[used])].push_back(used);
    offset = start;
    return 0;
}

int16_t DataPool::AddChecked(const void* bytes, uint32_t length, uint16_t& offset) {
    uint32_t place = 0;
    int16_t error = Add(bytes, length, place);
    offset = uint16_t(place);
    return error || place <= 0xffff ? error : Message::TooMuchConstantSpace;
}
