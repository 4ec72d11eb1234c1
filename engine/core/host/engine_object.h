#pragma once

#include "core/memory/heap_object.h"
#include "core/orx_class.h"

// Base of the objects that the engine itself gives to macros. They lie on the heap of their instance:
// `new (instance.Heap()) ...`.
class EngineObject : public OrxObject {
public:
    static void* operator new(std::size_t size, orxHeap& heap) {
        return HeapObject::operator new(size, heap);
    }
    static void operator delete(void* block, orxHeap&) { orxHeap::Free(block); }
    static void operator delete(void* block) { orxHeap::Free(block); }
};

// The flag for OrxShareObject that keeps it out of the variables that debuggers list.
inline constexpr uint16_t unlisted = 2;
