#include "core/memory/heap.h"

#include <gtest/gtest.h>
#include <sanitizer/asan_interface.h>

#include <cstring>
#include <random>
#include <set>
#include <thread>
#include <vector>

#include "core/memory/heap_object.h"
#include "core/memory/script_memory.h"

TEST(Heap, GivesUsableSizesInStepsOfEight) {
    HeapHolder plain("plain"), uniform("uniform", orxHeap::uniformSmallBlocks);
    struct {
        std::size_t bytes, plain, uniform;
    } cases[] = {{0, 0, 104},     {1, 8, 104},           {8, 8, 104},
                 {9, 16, 104},    {100, 104, 104},       {101, 104, 104},
                 {129, 136, 136}, {65536, 65536, 65536}, {3000001, 3000008, 3000008}};
    for (auto& row : cases) {
        void* block = plain.Heap().Alloc(row.bytes);
        ASSERT_TRUE(block) << row.bytes;
        EXPECT_EQ(reinterpret_cast<std::uintptr_t>(block) % 16, 0u);
        EXPECT_EQ(orxHeap::SizeOf(block), row.plain);
        EXPECT_EQ(orxHeap::SizeOf(uniform.Heap().Alloc(row.bytes)), row.uniform);
    }
}

// Random work on several heaps against a record of what every block must hold.
TEST(Heap, KeepsBlocksApartZeroFilledAndOwned) {
    std::size_t before = ScriptMemory::Get().ReservedBytes();
    {
        HeapHolder holders[] = {HeapHolder("a"), HeapHolder("b"), HeapHolder("c", 0x8000)};
        struct Block {
            unsigned char* start;
            std::size_t size;
            unsigned char mark;
            orxHeap* heap;
        };
        std::vector<Block> blocks;
        std::mt19937 random(1);
        auto check = [](const Block& block, std::size_t size) {
            for (std::size_t i = 0; i < size; i++) ASSERT_EQ(block.start[i], block.mark);
        };
        for (int step = 0; step < 20000; step++) {
            std::size_t size = random() % (step % 50 == 0 ? 100000 : 400);
            std::size_t pick = blocks.empty() ? 0 : random() % blocks.size();
            if (blocks.size() < 300) {
                orxHeap& heap = holders[random() % 3].Heap();
                Block made{static_cast<unsigned char*>(heap.Alloc(size)), size, 0, &heap};
                ASSERT_TRUE(made.start);
                ASSERT_EQ(orxHeap::OwnerOf(made.start), &heap);
                check(made, size);
                made.mark = static_cast<unsigned char>(step % 255 + 1);
                std::memset(made.start, made.mark, size);
                blocks.push_back(made);
            } else if (step % 2) {
                Block& block = blocks[pick];
                block.start = static_cast<unsigned char*>(orxHeap::Resize(block.start, size));
                check(block, std::min(block.size, size));
                std::memset(block.start, block.mark, size);
                block.size = size;
            } else {
                check(blocks[pick], blocks[pick].size);
                orxHeap::Free(blocks[pick].start);
                blocks[pick] = blocks.back();
                blocks.pop_back();
            }
        }
        std::size_t live = 0;
        for (auto& holder : holders) live += holder.Heap().LiveBlocks();
        EXPECT_EQ(live, blocks.size());
    }
    EXPECT_EQ(ScriptMemory::Get().ReservedBytes(), before) << "destroyed heaps kept pages";
}

TEST(Heap, GrowingABlockAddsZeros) {
    HeapHolder holder("grow");
    auto* block = static_cast<char*>(holder.Heap().Alloc(16));
    std::memset(block, 7, 16);
    block = static_cast<char*>(orxHeap::Resize(block, 64));
    EXPECT_EQ(std::string(block, 64), std::string(16, 7) + std::string(48, 0));
}

TEST(Heap, MovesAGrowingBlockSeldom) {
    HeapHolder holder("grow by little");
    auto* block = static_cast<char*>(holder.Heap().Alloc(8));
    int moves = 0;
    for (std::size_t size = 16; size <= 1000000; size += 8) {
        auto* grown = static_cast<char*>(orxHeap::Resize(block, size));
        ASSERT_TRUE(grown);
        moves += grown != block;
        block = grown;
        ASSERT_EQ(std::string_view(block + size - 8, 8), std::string(8, 0)) << size;
        std::memset(block + size - 8, 7, 8);
    }
    EXPECT_LT(moves, 60);
    EXPECT_EQ(std::string_view(block + 8, 999992), std::string(999992, 7));

    // What it gives back is cleared when it grows again.
    EXPECT_EQ(orxHeap::Resize(block, 900000), block);
    EXPECT_EQ(orxHeap::SizeOf(block), 900000u);
#ifdef __SANITIZE_ADDRESS__
    EXPECT_TRUE(__asan_address_is_poisoned(block + 900000));
#endif
    EXPECT_EQ(orxHeap::Resize(block, 900008), block);
    EXPECT_EQ(std::string_view(block + 900000, 8), std::string(8, 0));
    EXPECT_NE(orxHeap::Resize(block, 1000), block) << "most of the block stays unused";
}

TEST(Heap, LeavesAloneWhatIsNoLiveBlock) {
    HeapHolder holder("strict");
    orxHeap& heap = holder.Heap();
    char* first = static_cast<char*>(heap.Alloc(40));
    char* large = static_cast<char*>(heap.Alloc(200000));
    int local = 0;
    for (void* no : {static_cast<void*>(nullptr), static_cast<void*>(&local), static_cast<void*>(first + 8),
                     static_cast<void*>(large + 4096)}) {
        orxHeap::Free(no);
        EXPECT_EQ(orxHeap::SizeOf(no), 0u);
        EXPECT_EQ(orxHeap::Resize(no, 5), nullptr);
    }
    EXPECT_EQ(heap.LiveBlocks(), 2u);

    for (void* block : {first, first, large, large}) orxHeap::Free(block);
    EXPECT_EQ(heap.LiveBlocks(), 0u);
    std::set<void*> blocks;
    for (int i = 0; i < 10; i++) blocks.insert(heap.Alloc(40));
    EXPECT_EQ(blocks.size(), 10u) << "a block freed twice was handed out twice";

#ifdef __SANITIZE_ADDRESS__
    char* freed = static_cast<char*>(*blocks.begin());
    EXPECT_FALSE(__asan_address_is_poisoned(freed + 39));
    EXPECT_TRUE(__asan_address_is_poisoned(freed + 40));
    orxHeap::Free(freed);
    EXPECT_TRUE(__asan_address_is_poisoned(freed));
#endif
}

TEST(Heap, ServesSeveralThreadsAtOnce) {
    HeapHolder holder("threads");
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; i++) {
        threads.emplace_back([&] {
            for (std::uintptr_t j = 0; j < 20000; j++) {
                auto* block = static_cast<std::uintptr_t*>(holder.Heap().Alloc(j % 300 + 8));
                *block = j;
                if (j % 100 == 0) std::this_thread::yield();
                ASSERT_EQ(*block, j);
                orxHeap::Free(block);
            }
        });
    }
    for (auto& thread : threads) thread.join();
    EXPECT_EQ(holder.Heap().LiveBlocks(), 0u);
}
