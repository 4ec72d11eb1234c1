#include "compiler/arena.h"

#include <algorithm>
#include <cstring>

void* orxArena::Allocate(size_t size, size_t alignment) {
    for (; current < blocks.size(); current++, used = 0) {
        size_t start = (used + alignment - 1) / alignment * alignment;
        if (start + size <= blocks[current].size) {
            used = start + size;
            return blocks[current].bytes.get() + start;
        }
    }
    size_t room = std::max(size, blockSize);
    blocks.push_back({std::make_unique<std::byte[]>(room), room});
    used = size;
    return blocks.back().bytes.get();
}

const char* orxArena::CopyText(std::string_view text) {
    char* copy = static_cast<char*>(Allocate(text.size() + 1, 1));
    std::memcpy(copy, text.data(), text.size());
    copy[text.size()] = 0;
    return copy;
}

void orxArena::Reset() {
    current = 0;
    used = 0;
}
