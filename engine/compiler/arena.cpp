#include "compiler/arena.h"

#include <algorithm>
#include <cstring>

void* Arena::AllocateInNextBlock(size_t size) {
    while (next < blocks.size() && blocks[next].size < size) next++;
    if (next == blocks.size()) {
        size_t newSize = std::max(size, blockSize);
        blocks.push_back({std::make_unique_for_overwrite<std::byte[]>(newSize), newSize});
    }
    bytes = blocks[next].bytes.get();
    room = blocks[next++].size;
    used = size;
    return bytes;
}

const char* Arena::CopyText(std::string_view text) {
    char* copy = static_cast<char*>(Allocate(text.size() + 1, 1));
    std::memcpy(copy, text.data(), text.size());
    copy[text.size()] = 0;
    return copy;
}

void Arena::Reset() {
    next = 0;
    room = used = 0;
}
