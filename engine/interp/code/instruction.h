#pragma once

#include <cstdint>
#include <vector>

#include "core/memory/heap_object.h"

// An instruction of prepared code. Operands are byte offsets from the frame pointer, unless the operation
// defines others. A jump has the address of its target.
struct alignas(16) Instruction {
    int32_t handler;  // the address of the loop's code for the operation
    int32_t a, b, c;
};
static_assert(sizeof(Instruction) == 16);

orxHeap& heapOfCode();

// They are allocated in script memory, so that 32 bits are enough for the distance of two instructions.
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
