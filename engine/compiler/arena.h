#pragma once

#include <cstddef>
#include <memory>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

// Memory of the small records that live while one procedure is compiled: name parts, arguments, lists,
// copied names and cut code. Nothing in it is freed alone; Reset gives all of it back.
class Arena {
public:
    template <class T, class... Arguments>
    T* New(Arguments&&... arguments) {
        static_assert(std::is_trivially_destructible_v<T>, "the arena runs no destructors");
        return new (Allocate(sizeof(T), alignof(T))) T{std::forward<Arguments>(arguments)...};
    }
    void* Allocate(size_t size, size_t alignment = alignof(std::max_align_t)) {
        size_t start = (used + alignment - 1) & ~(alignment - 1);
        if (start + size > room) return AllocateInNextBlock(size);
        used = start + size;
        return bytes + start;
    }
    const char* CopyText(std::string_view text);  // with its NUL
    void Reset();

private:
    static constexpr size_t blockSize = 64 * 1024;
    struct Block {
        std::unique_ptr<std::byte[]> bytes;
        size_t size;
    };
    void* AllocateInNextBlock(size_t size);

    std::vector<Block> blocks;
    size_t next = 0;             // block to fill after this one
    std::byte* bytes = nullptr;  // of the block being filled
    size_t room = 0, used = 0;
};
