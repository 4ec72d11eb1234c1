/*
 * Wraps orxHeap in plain functions for hosts; creating gives a heap, allocating and destroying
 * take one, and the calls on a block need just its address.
 */
#include "core/memory/heap.h"
#include "core/orx.h"

orxHeap* OrxCreateHeapEx(uint16_t flags, uint32_t, const char* name) {
    return orxHeap::Create(flags, name ? name : "");
}

orxHeap* OrxCreateHeap(uint16_t flags) {
    return orxHeap::Create(flags, "OrxCreateHeap");
}

ORX_ERROR OrxDestroyHeap(orxHeap* heap) {
    orxHeap::Destroy(heap);
    return 0;
}

void* OrxAllocMem(orxHeap* heap, uint32_t size) {
    return heap->Alloc(size);
}

ORX_ERROR OrxFreeMem(void* block) {
    orxHeap::Free(block);
    return 0;
}

void* OrxReallocMem(void* block, uint32_t size) {
    return orxHeap::Resize(block, size);
}

uint32_t OrxMemSize(void* block) {
    return static_cast<uint32_t>(orxHeap::SizeOf(block));
}

// The result is 1 in either case; a null heap is what tells that the address belongs to none.
int16_t OrxQueryHeap(void* block, orxHeap** heap) {
    *heap = orxHeap::OwnerOf(block);
    return 1;
}

// Kept for hosts that were built with them.
uint32_t OrxHeapSize() {
    return 0;
}
void MMMalStat() {}
void MMMalHeap() {}
