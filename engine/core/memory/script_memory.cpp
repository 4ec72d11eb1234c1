/*
 * Hands out runs of pages from one fixed address region. The constructor reserves the region piece
 * by piece and notes in a map which pages it got; Reserve cuts runs out of that map, Commit puts
 * memory behind them and Release returns them. The mutex guards the map and the page count. The
 * list of foreign pages and the problem text are written only during construction and are read
 * without it.
 */
#include "core/memory/script_memory.h"

#include <algorithm>
#include <cstdio>

#include "core/errors/error.h"
#include "platform/memory.h"

static_assert(ScriptMemory::pageSize == platform::memoryPageSize);

// Never destroyed: hosts free engine memory from their own static destructors.
ScriptMemory& ScriptMemory::Get() {
    static ScriptMemory& memory = *new ScriptMemory;
    return memory;
}

// Takes the region at load, before the host's own memory can grow into it.
__attribute__((constructor)) static void takeRegionAtLoad() {
    ScriptMemory::Get();
}

ScriptMemory::ScriptMemory() {
    // Of 1 GB in pages of 4096 bytes this is 16384 pages, or 64 MB.
    constexpr std::size_t leastPages = pageCount / 16;
    bool isGranted = TakeAddresses(0, pageCount);
    std::size_t pages = 0;
    for (const auto& run : freeRuns) pages += run.second;
    if (isGranted && pages >= leastPages) return;
    problem = "orx needs the addresses 0x10000000 to 0x4fffffff for script data, but " +
              (isGranted ? platform::occupantOf(orxScriptMemoryStart, orxScriptMemorySize) + " fills them"
                         : "the system does not grant them (is the address space limited, ulimit -v?)");
    std::fprintf(stderr, "%s\n", problem.c_str());
    // Once these addresses are given back and the map is empty, Reserve finds no run and returns
    // null.
    for (const auto& [first, count] : freeRuns)
        platform::releaseAddresses(orxScriptMemoryStart + first * pageSize, count * pageSize);
    freeRuns.clear();
}

// Takes what is free of these pages: the kernel puts the heap of many programs anywhere among them. False
// when the system grants no more.
bool ScriptMemory::TakeAddresses(Page first, std::size_t pages) {
    switch (platform::reserveAddresses(orxScriptMemoryStart + first * pageSize, pages * pageSize)) {
        case platform::Reservation::refused: return false;
        case platform::Reservation::granted: JoinFreeRun(first, pages); return true;
        case platform::Reservation::occupied: break;
    }
    // Halving keeps the loss small: 262144 pages halve ten times to pieces of 256, or 1 MB, and
    // one that is still occupied is given up whole.
    if (pages > smallestPiece) {
        std::size_t half = pages / 2;
        return TakeAddresses(first, half) && TakeAddresses(first + half, half);
    }
    othersPages.push_back(first);
    return true;
}

bool ScriptMemory::Owns(const void* address) const {
    return orxInScriptMemory(address) && std::ranges::none_of(othersPages, [&](Page first) {
               // Unsigned, so a page before the piece wraps to a huge number and one comparison
               // checks both ends: for a piece at 512, page 767 gives 255 and is foreign, 768
               // gives 256 and isn't.
               return PageIndex(address) - first < smallestPiece;
           });
}

void* ScriptMemory::Reserve(std::size_t bytes) {
    std::size_t pages = RoundToPages(bytes) / pageSize;
    std::lock_guard guard(mutex);
    auto fit = std::ranges::find_if(freeRuns, [&](const auto& run) { return run.second >= pages; });
    if (pages == 0 || fit == freeRuns.end()) return nullptr;
    auto [first, available] = *fit;
    freeRuns.erase(fit);
    // 5000 bytes take 2 pages, so a run of 10 at page 0 leaves 8 at page 2.
    if (available > pages) freeRuns.emplace(first + pages, available - pages);
    reservedPages += pages;
    return reinterpret_cast<void*>(orxScriptMemoryStart + first * pageSize);
}

bool ScriptMemory::Commit(void* start, std::size_t bytes) {
    return platform::commitPages(start, RoundToPages(bytes));
}

void ScriptMemory::Release(void* start, std::size_t bytes) {
    std::size_t pages = RoundToPages(bytes) / pageSize;
    // Must precede the return to the map, or another thread could reserve and commit these pages
    // and then lose them here.
    platform::decommitPages(start, pages * pageSize);
    Page first = PageIndex(start);
    std::lock_guard guard(mutex);
    reservedPages -= pages;
    JoinFreeRun(first, pages);
}

// Release calls this with the mutex held. With 0 -> 4 and 6 -> 2 free, joining 2 pages at 4
// absorbs both neighbours and leaves 0 -> 8.
void ScriptMemory::JoinFreeRun(Page first, std::size_t pages) {
    auto next = freeRuns.lower_bound(first);
    if (next != freeRuns.end() && next->first == first + pages) {
        pages += next->second;
        next = freeRuns.erase(next);
    }
    if (next != freeRuns.begin()) {
        auto previous = std::prev(next);
        if (previous->first + previous->second == first) {
            first = previous->first;
            pages += previous->second;
            freeRuns.erase(previous);
        }
    }
    freeRuns.emplace(first, pages);
}

void* ScriptMemory::Take(std::size_t bytes) {
    void* start = Reserve(bytes);
    if (!start || Commit(start, bytes)) return start;
    Release(start, bytes);
    return nullptr;
}

std::size_t ScriptMemory::ReservedBytes() {
    std::lock_guard guard(mutex);
    return reservedPages * pageSize;
}

void OrxRefuseAddress(const void* address) {
    char text[120];
    std::snprintf(text, sizeof text,
                  "%p lies outside script memory; take what scripts refer to from the engine's heaps",
                  address);
    throw orxError(Message::InternalError, text);
}
