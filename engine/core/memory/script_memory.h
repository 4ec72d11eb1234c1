#pragma once

#include <cstddef>
#include <map>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

#include "core/memory/ref.h"

// The region that every script address points into. What is free of it is taken when the library loads, and
// handed out in runs of pages, which have no memory behind them until they are committed.
class ScriptMemory {
public:
    static constexpr std::size_t pageSize = 4096;
    static constexpr std::size_t pageCount = orxScriptMemorySize / pageSize;

    static ScriptMemory& Get();

    static constexpr std::size_t RoundToPages(std::size_t bytes) {
        return (bytes + pageSize - 1) / pageSize * pageSize;
    }
    static std::size_t PageIndex(const void* address) {
        return (reinterpret_cast<std::uintptr_t>(address) - orxScriptMemoryStart) / pageSize;
    }

    // All sizes are rounded up to whole pages. Null when no run of that length is free.
    void* Reserve(std::size_t bytes);
    // False when the system has no memory left. Committed pages are filled with zeros.
    bool Commit(void* start, std::size_t bytes);
    void Release(void* start, std::size_t bytes);

    // Reserve and Commit in one.
    void* Take(std::size_t bytes);

    std::size_t ReservedBytes();

    // Whether the address lies in the region and belongs to it. Pages that were mapped there before the
    // region don't.
    bool Owns(const void* address) const;

    // Why the region could not be had; empty when it stands.
    const std::string& Problem() const { return problem; }

private:
    using Page = std::size_t;

    static constexpr std::size_t smallestPiece = (1 << 20) / pageSize;  // between foreign mappings

    ScriptMemory();
    bool TakeAddresses(Page first, std::size_t pages);
    void JoinFreeRun(Page first, std::size_t pages);  // with its free neighbours

    std::mutex mutex;
    std::map<Page, std::size_t> freeRuns;  // first page -> pages, never adjacent
    std::size_t reservedPages = 0;
    std::vector<Page> othersPages;  // start of each range that was mapped before the region
    std::string problem;
};
