#pragma once

#include <span>

#include "core/memory/heap.h"
#include "core/orx.h"
#include "core/values/descriptor.h"

#pragma pack(push, 1)

// What the descriptor of an array addresses: this header, the bounds by dimension, the elements from the next
// multiple of 8 on. The first subscript varies fastest.
struct ORX_ARRAY_BLOCK {
    static constexpr int ElementsOffset(int dimensionCount) {
        return (int(sizeof(ORX_ARRAY_BLOCK)) + int(sizeof(ORX_BOUNDS)) * dimensionCount + 7) & -8;
    }

    ORX_BOUNDS* Bounds() { return reinterpret_cast<ORX_BOUNDS*>(this + 1); }
    const ORX_BOUNDS* Bounds() const { return reinterpret_cast<const ORX_BOUNDS*>(this + 1); }
    uint8_t* Elements() { return reinterpret_cast<uint8_t*>(this) + ElementsOffset(dimensions); }

    ORX_MODULE module;  // that defines the element type; ORX_NO_MODULE: the Globals do
    uint16_t elementSize;
    uint8_t flags;
    uint8_t dimensions;
    ORX_DATATYPE elementType;
};

#pragma pack(pop)
static_assert(sizeof(ORX_ARRAY_BLOCK) == 12 && ORX_ARRAY_BLOCK::ElementsOffset(1) == 16);

inline constexpr int longestArray = 65534;

// Null for one that has no dimensions yet and never had a block. Other threads may exchange it meanwhile.
inline ORX_ARRAY_BLOCK* arrayBlock(const ORX_DESCR& array) {
    auto* cell = reinterpret_cast<const uint32_t*>(&array.data);
    return orxAddressIn<ORX_ARRAY_BLOCK>(__atomic_load_n(cell, __ATOMIC_ACQUIRE));
}
inline void exchangeArray(ORX_DESCR& array, const ORX_DESCR& made) {
    array.flags = made.flags;
    array.length = made.length;
    auto* cell = reinterpret_cast<uint32_t*>(&array.data);
    __atomic_store_n(cell, orxCellOf(made.data), __ATOMIC_RELEASE);
}

// The elements that the bounds leave room for. LowerBoundAboveUpper for bounds the wrong way round,
// ArrayTooLarge for too many elements; an upper bound just below the lower one is an empty dimension.
int32_t countElements(std::span<const ORX_BOUNDS> bounds);

// An array with zeros for its elements. `header` says what the elements are; without bounds it has no
// dimensions. Throws OutOfMemory when memory is short.
ORX_DESCR newArray(orxHeap& heap, ORX_ARRAY_BLOCK header, std::span<const ORX_BOUNDS> bounds, bool dynamic);
