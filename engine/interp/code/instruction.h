#pragma once

#include <cstdint>
#include <vector>

#include "core/memory/heap_object.h"

// One step of prepared code. Offsets are bytes from the frame pointer unless the operation says otherwise; a
// jump has the address of the instruction that it leads to.
struct alignas(16) Instruction {
    int32_t handler;  // where the loop's code for the operation lies
    int32_t a, b, c;
};
static_assert(sizeof(Instruction) == 16);

orxHeap& heapOfCode();

// Script memory has room for them where 32 bits reach from any instruction to any other.
template <typename T>
struct CodeAllocator {
    using value_type = T;

    T* allocate(std::size_t count) {
        void* block = heapOfCode().Alloc(count * sizeof(T));
        if (!block) throw orxError(Message::OutOfMemory);
        return static_cast<T*>(block);
    }
    void deallocate(T* block, std::size_t) { orxHeap::Free(block); }
    bool operator==(const CodeAllocator&) const = default;
};
using Instructions = std::vector<Instruction, CodeAllocator<Instruction>>;
