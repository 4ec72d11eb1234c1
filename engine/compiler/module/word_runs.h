#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "core/memory/cells.h"

// Tells where runs of a certain number of 4-byte words stand in data that only grows.
class WordRuns {
public:
    static constexpr uint32_t wordSize = 4;

    explicit WordRuns(uint32_t runLength) : length(runLength) {}

    // Offsets of one run; equal hashes count as equal runs.
    struct Places {
        uint32_t first, last, count;
        uint32_t ahead;  // of the run in the item that was asked for
    };

    void Update(const std::vector<uint8_t>& data);
    // Of the run of an item that has the fewest. No places: some run of it is nowhere.
    Places Rarest(const uint8_t* item, uint32_t wordCount) const;
    uint32_t Next(uint32_t place) const { return next[place / wordSize]; }  // 0 behind the last

private:
    // A hash that moves from one run to the next.
    class Window {
    public:
        explicit Window(uint32_t runLength) : length(runLength) {
            for (uint32_t i = 0; i < length; i++) oldest *= factor;
        }
        void Take(const uint8_t* bytes, uint32_t word) {
            hash = hash * factor + WordAt(bytes, word);
            if (word >= length) hash -= oldest * WordAt(bytes, word - length);
        }
        uint64_t Hash() const { return hash; }

    private:
        static constexpr uint64_t factor = 0x9e3779b97f4a7c15;
        static uint64_t WordAt(const uint8_t* bytes, uint32_t word) {
            return uint64_t{readAt<uint32_t>(bytes + word * wordSize)} + 1;
        }
        uint32_t length;
        uint64_t hash = 0, oldest = 1;
    };

    uint32_t length;
    uint32_t taken = 0;  // words of the data
    Window window{length};
    std::unordered_map<uint64_t, Places> places;
    std::vector<uint32_t> next;  // by word, from each run to the next equal one
};
