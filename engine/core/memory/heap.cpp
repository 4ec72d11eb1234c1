#include "core/memory/heap.h"

#include <sanitizer/asan_interface.h>

#include <algorithm>
#include <atomic>
#include <bit>
#include <cstring>
#include <set>
#include <utility>

#include "core/memory/script_memory.h"

// A run of pages cut into blocks of one size. What is known of the blocks stands before the first one, never
// inside them, so free blocks can be made unreadable and overruns damage no bookkeeping of their own block.
struct HeapRun {
    static constexpr std::uint32_t live = 0x80000000;

    orxHeap* heap;
    HeapRun* next;
    HeapRun* previous;
    std::uint32_t bytes;
    std::uint32_t blockSize;
    std::uint32_t blockCount;
    std::uint32_t firstBlock;  // offset in the run
    std::uint32_t usedBefore;  // blocks from here on were never handed out and are still zero
    std::uint32_t liveCount;
    std::uint32_t freeHead;       // number of a free block, counted from 1; 0 when there is none
    std::int32_t sizeClass;       // -1: a run for one large block
    std::uint32_t blocksPerByte;  // as a fraction of 2^32, rounded up

    bool Full() const { return liveCount == blockCount; }
    // Whether a block here can have that size without leaving most of itself unused.
    bool Suits(std::size_t size) const { return size <= blockSize && size > blockSize / 2; }
    // For each block: the live mark and its usable size, or the number of the next free block.
    std::uint32_t* States() { return reinterpret_cast<std::uint32_t*>(this + 1); }
    char* Block(std::uint32_t index) {
        return reinterpret_cast<char*>(this) + firstBlock + std::size_t{index} * blockSize;
    }
    // The state of the live block that starts here, or null.
    std::uint32_t* LiveState(const void* block) {
        std::uint64_t offset = static_cast<const char*>(block) - reinterpret_cast<char*>(this) - firstBlock;
        // Exact where a block begins; any other address fails the next test.
        std::uint64_t index = offset * blocksPerByte >> 32;
        if (index >= blockCount || index * blockSize != offset || !(States()[index] & live)) return nullptr;
        return States() + index;
    }
};

namespace {

constexpr std::size_t blockAlignment = 16;
constexpr std::size_t largestClassSize = 65536;
constexpr std::size_t uniformBlockSize = 100;

#ifdef __SANITIZE_ADDRESS__
constexpr std::size_t gapBetweenBlocks = 16;
#else
constexpr std::size_t gapBetweenBlocks = 0;
#endif

std::atomic<HeapRun*> runOfPage[ScriptMemory::pageCount];

HeapRun* runOf(const void* address) {
    if (!orxInScriptMemory(address)) return nullptr;
    return runOfPage[ScriptMemory::PageIndex(address)].load(std::memory_order_acquire);
}

void markPages(HeapRun* run, HeapRun* owner) {
    std::size_t first = ScriptMemory::PageIndex(run);
    std::size_t pages = run->bytes / ScriptMemory::pageSize;
    for (std::size_t page = first; page < first + pages; page++) {
        runOfPage[page].store(owner, std::memory_order_release);
    }
}

struct SizeClass {
    int index;
    std::size_t blockSize;
};

// Steps of 16 bytes up to 128, then four steps to each doubling.
SizeClass sizeClassFor(std::size_t bytes) {
    if (bytes <= 128) {
        int index = bytes == 0 ? 0 : static_cast<int>((bytes - 1) / blockAlignment);
        return {index, (index + 1) * blockAlignment};
    }
    int top = std::bit_width(bytes - 1) - 1;
    int quarter = static_cast<int>((bytes - 1) >> (top - 2)) & 3;
    return {8 + (top - 7) * 4 + quarter, static_cast<std::size_t>(quarter + 5) << (top - 2)};
}

std::size_t runBytesFor(std::size_t blockSize) {
    return std::clamp<std::size_t>(std::bit_ceil(blockSize) * 8, 16 * 1024, 256 * 1024);
}

constexpr std::size_t roundUp(std::size_t value, std::size_t step) {
    return (value + step - 1) / step * step;
}

// Blocks are a multiple of 8 bytes, and most are small.
void clear(char* block, std::size_t start, std::size_t end) {
    start = start / 8 * 8;
    if (end - start > 128) {
        std::memset(block + start, 0, end - start);
        return;
    }
    for (std::size_t i = start; i < end; i += 8) std::memset(block + i, 0, 8);
}

struct LiveHeaps {
    std::mutex mutex;
    std::set<orxHeap*> heaps;
};

LiveHeaps& liveHeaps() {
    static LiveHeaps& all = *new LiveHeaps;
    return all;
}

}  // namespace

orxHeap::orxHeap(std::uint16_t creationFlags, std::string heapName)
    : flags(creationFlags), name(std::move(heapName)) {}

orxHeap* orxHeap::Create(std::uint16_t flags, std::string name) {
    if (!ScriptMemory::Get().Problem().empty()) return nullptr;
    auto* heap = new orxHeap(flags, std::move(name));
    std::lock_guard guard(liveHeaps().mutex);
    liveHeaps().heaps.insert(heap);
    return heap;
}

void orxHeap::Destroy(orxHeap* heap) {
    {
        std::lock_guard guard(liveHeaps().mutex);
        if (liveHeaps().heaps.erase(heap) == 0) return;
    }
    delete heap;
}

orxHeap::~orxHeap() {
    while (full) ReleaseRun(std::exchange(full, full->next));
    for (HeapRun*& list : open) {
        while (list) ReleaseRun(std::exchange(list, list->next));
    }
}

HeapRun* orxHeap::NewRun(std::size_t blockSize, int sizeClass) {
    std::size_t bytes = runBytesFor(blockSize);
    std::size_t count = (bytes - sizeof(HeapRun) - blockAlignment) / (blockSize + sizeof(std::uint32_t));
    if (sizeClass < 0) count = 1;
    std::size_t firstBlock = roundUp(sizeof(HeapRun) + count * sizeof(std::uint32_t), blockAlignment);
    if (sizeClass < 0) {
        bytes = ScriptMemory::RoundToPages(firstBlock + blockSize);
        blockSize = bytes - firstBlock;
    }
    auto* run = static_cast<HeapRun*>(ScriptMemory::Get().Take(bytes));
    if (!run) return nullptr;
    run->heap = this;
    run->bytes = static_cast<std::uint32_t>(bytes);
    run->blockSize = static_cast<std::uint32_t>(blockSize);
    run->blockCount = static_cast<std::uint32_t>(count);
    run->firstBlock = static_cast<std::uint32_t>(firstBlock);
    run->sizeClass = sizeClass;
    run->blocksPerByte = static_cast<std::uint32_t>((1ull << 32) / blockSize + 1);
    ASAN_POISON_MEMORY_REGION(run->Block(0), bytes - firstBlock);
    markPages(run, run);
    return run;
}

void orxHeap::ReleaseRun(HeapRun* run) {
    markPages(run, nullptr);
    std::size_t bytes = run->bytes;
    ASAN_UNPOISON_MEMORY_REGION(run, bytes);
    ScriptMemory::Get().Release(run, bytes);
}

void orxHeap::Link(HeapRun* run, HeapRun*& list) {
    run->previous = nullptr;
    run->next = list;
    if (list) list->previous = run;
    list = run;
}

void orxHeap::Unlink(HeapRun* run, HeapRun*& list) {
    (run->previous ? run->previous->next : list) = run->next;
    if (run->next) run->next->previous = run->previous;
}

std::size_t orxHeap::UsableFor(std::size_t bytes) const {
    return roundUp(flags & uniformSmallBlocks ? std::max(bytes, uniformBlockSize) : bytes, 8);
}

void* orxHeap::Alloc(std::size_t bytes, std::size_t written, std::size_t room) {
    if (bytes >= orxScriptMemorySize) return nullptr;
    std::size_t usable = UsableFor(bytes);
    std::size_t needed = usable + gapBetweenBlocks;
    SizeClass fit = needed <= largestClassSize ? sizeClassFor(needed) : SizeClass{-1, needed + room};

    std::lock_guard guard(mutex);
    HeapRun* run = fit.index < 0 ? nullptr : open[fit.index];
    if (!run) {
        run = NewRun(fit.blockSize, fit.index);
        if (!run) return nullptr;
        Link(run, fit.index < 0 ? full : open[fit.index]);
    }
    bool fresh = run->freeHead == 0;
    std::uint32_t index = fresh ? run->usedBefore++ : run->freeHead - 1;
    if (!fresh) run->freeHead = run->States()[index];
    run->States()[index] = HeapRun::live | static_cast<std::uint32_t>(usable);
    run->liveCount++;
    liveBlocks++;
    if (run->Full() && fit.index >= 0) {
        Unlink(run, open[fit.index]);
        Link(run, full);
    }
    char* block = run->Block(index);
    ASAN_UNPOISON_MEMORY_REGION(block, usable);
    if (!fresh) clear(block, written, usable);
    return block;
}

void orxHeap::FreeIn(HeapRun* run, void* block) {
    std::lock_guard guard(mutex);
    std::uint32_t* state = run->LiveState(block);
    if (!state) return;
    ASAN_POISON_MEMORY_REGION(block, run->blockSize);
    bool wasFull = run->Full();
    *state = run->freeHead;
    run->freeHead = static_cast<std::uint32_t>(state - run->States()) + 1;
    run->liveCount--;
    liveBlocks--;
    if (run->sizeClass < 0) {
        Unlink(run, full);
        ReleaseRun(run);
        return;
    }
    HeapRun*& list = open[run->sizeClass];
    if (wasFull) {
        Unlink(run, full);
        Link(run, list);
    }
    // The last run with room stays, so that a block made and freed in turn costs no pages.
    if (run->liveCount == 0 && (run->next || run->previous)) {
        Unlink(run, list);
        ReleaseRun(run);
    }
}

void orxHeap::Free(void* block) {
    if (HeapRun* run = runOf(block)) run->heap->FreeIn(run, block);
}

// What grows once mostly grows on, so a large block that has to move gets room for the next times. The other
// blocks have it by their size classes.
void* orxHeap::Resize(void* block, std::size_t bytes) {
    HeapRun* run = runOf(block);
    std::uint32_t* state = run ? run->LiveState(block) : nullptr;
    if (!state || bytes >= orxScriptMemorySize) return nullptr;
    std::size_t oldUsable = *state & ~HeapRun::live;
    std::size_t usable = run->heap->UsableFor(bytes);
    if (run->Suits(usable + gapBetweenBlocks)) {
        auto* start = static_cast<char*>(block);
        if (usable > oldUsable) {
            ASAN_UNPOISON_MEMORY_REGION(start + oldUsable, usable - oldUsable);
            clear(start, oldUsable, usable);
        } else {
            ASAN_POISON_MEMORY_REGION(start + usable, oldUsable - usable);
        }
        *state = HeapRun::live | static_cast<std::uint32_t>(usable);
        return block;
    }
    std::size_t kept = std::min(bytes, oldUsable);
    void* moved = usable > oldUsable ? run->heap->Alloc(bytes, kept, usable / 2) : nullptr;
    if (!moved) moved = run->heap->Alloc(bytes, kept);
    if (!moved) return nullptr;
    std::memcpy(moved, block, kept);
    run->heap->FreeIn(run, block);
    return moved;
}

std::size_t orxHeap::SizeOf(const void* block) {
    HeapRun* run = runOf(block);
    std::uint32_t* state = run ? run->LiveState(block) : nullptr;
    return state ? *state & ~HeapRun::live : 0;
}

orxHeap* orxHeap::OwnerOf(const void* block) {
    HeapRun* run = runOf(block);
    return run ? run->heap : nullptr;
}

std::size_t orxHeap::LiveBlocks() {
    std::lock_guard guard(mutex);
    return liveBlocks;
}
