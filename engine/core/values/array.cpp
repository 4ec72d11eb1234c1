/*
 * Counts the elements that bounds ask for, then puts header, bounds and elements into one heap
 * block and describes it. An error of the count comes back as a negative number, which newArray
 * throws.
 */
#include "core/values/array.h"

#include <algorithm>

#include "core/errors/error.h"

int32_t countElements(std::span<const ORX_BOUNDS> bounds) {
    int32_t count = bounds.empty() ? 0 : 1;
    for (ORX_BOUNDS dimension : bounds) {
        // 1 to 10 gives 10, 1 to 0 gives 0, and 5 to 3 gives -1, which is refused.
        int32_t extent = dimension.upper - dimension.lower + 1;
        if (extent < 0) return Message::LowerBoundAboveUpper;
        // The product can exceed 32 bits before the limit is applied.
        if (int64_t{count} * extent > longestArray) return Message::ArrayTooLarge;
        count *= extent;
    }
    return count;
}

ORX_DESCR newArray(orxHeap& heap, ORX_ARRAY_BLOCK header, std::span<const ORX_BOUNDS> bounds, bool dynamic) {
    int32_t count = countElements(bounds);
    if (count < 0) throw orxError(int16_t(count));
    header.dimensions = uint8_t(bounds.size());
    std::size_t size = std::size_t(ORX_ARRAY_BLOCK::ElementsOffset(header.dimensions)) +
                       std::size_t(count) * header.elementSize;
    auto* block = static_cast<ORX_ARRAY_BLOCK*>(heap.Alloc(size));
    if (!block) throw orxError(Message::OutOfMemory);
    *block = header;
    std::copy(bounds.begin(), bounds.end(), block->Bounds());
    uint16_t flags = descriptorFlag::array;
    if (dynamic) flags |= descriptorFlag::dynamicArray;
    if (count == 0) flags |= descriptorFlag::emptyArray;
    return {flags, uint16_t(count), reinterpret_cast<char*>(block)};
}
