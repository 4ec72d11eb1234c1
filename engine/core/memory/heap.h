#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>

#include "core/threads/short_lock.h"

struct HeapRun;

// A named heap in script memory. Blocks start with zeros; they are freed one by one, or all at once with
// their heap. A block finds its heap by its address, and freeing what is no live block does nothing.
class orxHeap {
public:
    // Creation flag: every small block gets the same size, so that any freed one serves the next request.
    static constexpr std::uint16_t uniformSmallBlocks = 0x8000;

    // Null when script memory can't be had.
    static orxHeap* Create(std::uint16_t flags, std::string name);
    // Frees the heap with everything in it. A heap that is already gone is left alone.
    static void Destroy(orxHeap* heap);

    // At least this many bytes, starting at a multiple of 16; null when memory is short. The first ones may
    // hold anything where the caller says how many it writes at once.
    void* Alloc(std::size_t bytes, std::size_t written = 0) { return Alloc(bytes, written, 0); }

    static void Free(void* block);
    // Gives the block this size, with zeros behind its contents, or moves them to another one of the same
    // heap. Null, and the old block kept, when memory is short.
    static void* Resize(void* block, std::size_t bytes);
    // Usable bytes: the requested ones rounded up to a multiple of 8. 0 for what is no live block.
    static std::size_t SizeOf(const void* block);
    static orxHeap* OwnerOf(const void* block);

    const std::string& Name() const { return name; }
    std::size_t LiveBlocks();

private:
    static constexpr int sizeClasses = 44;

    orxHeap(std::uint16_t creationFlags, std::string heapName);
    ~orxHeap();
    orxHeap(const orxHeap&) = delete;

    void* Alloc(std::size_t bytes, std::size_t written, std::size_t room);  // room: for a large one to grow
    std::size_t UsableFor(std::size_t bytes) const;
    HeapRun* NewRun(std::size_t blockSize, int sizeClass);
    void ReleaseRun(HeapRun* run);
    void Link(HeapRun* run, HeapRun*& list);
    void Unlink(HeapRun* run, HeapRun*& list);
    void FreeIn(HeapRun* run, void* block);

    ShortLock mutex;
    std::uint16_t flags;
    std::string name;
    std::size_t liveBlocks = 0;
    std::array<HeapRun*, sizeClasses> open{};  // runs with room, by size class
    HeapRun* full = nullptr;                   // runs without
};
