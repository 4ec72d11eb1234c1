#pragma once

#include <cstddef>

#include "core/errors/error.h"
#include "core/memory/heap.h"

// Owns a heap for as long as it lives.
class HeapHolder {
public:
    explicit HeapHolder(const char* name, std::uint16_t flags = 0) : heap(orxHeap::Create(flags, name)) {
        if (!heap) throw orxError(Message::OutOfMemory);
    }
    ~HeapHolder() { orxHeap::Destroy(heap); }
    HeapHolder(const HeapHolder&) = delete;
    HeapHolder& operator=(const HeapHolder&) = delete;

    orxHeap& Heap() const { return *heap; }

private:
    orxHeap* heap;
};

// Base of the engine's objects that live in script memory: `new (heap) Thing(...)`, `delete thing`.
class HeapObject {
public:
    static void* operator new(std::size_t bytes, orxHeap& heap) {
        void* block = heap.Alloc(bytes);
        if (!block) throw orxError(Message::OutOfMemory);
        return block;
    }
    static void operator delete(void* block, orxHeap&) { orxHeap::Free(block); }
    static void operator delete(void* block) { orxHeap::Free(block); }
};
