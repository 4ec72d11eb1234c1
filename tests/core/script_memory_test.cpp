/*
 * Exercises the region that script memory is handed out from, and the references that may point
 * only into it. The first tests compare the reserved size before and after a series of runs; the
 * last one stores addresses in a reference and in unaligned bytes. The memory object is shared by
 * the whole process, so each run taken is released again.
 */
#include "core/memory/script_memory.h"

#include <gtest/gtest.h>

#include <cstring>

#include "core/errors/error.h"
#include "core/memory/cells.h"
#include "core/memory/layout.h"

TEST(ScriptMemory, HandsOutZeroedRunsAndTakesThemBack) {
    ScriptMemory& memory = ScriptMemory::Get();
    ASSERT_EQ(memory.Problem(), "");
    std::size_t before = memory.ReservedBytes();

    // 5000 bytes take two pages of 4096, so the three runs together reserve four.
    char* first = static_cast<char*>(memory.Take(5000));
    char* second = static_cast<char*>(memory.Take(4096));
    char* third = static_cast<char*>(memory.Take(4096));
    ASSERT_TRUE(first && second && third);
    EXPECT_TRUE(orxInScriptMemory(first) && orxInScriptMemory(first + 5000));
    EXPECT_EQ(memory.ReservedBytes(), before + 4 * 4096);
    std::memset(first, 1, 8192);

    // The middle run goes last and must join free neighbours on both sides.
    memory.Release(first, 5000);
    memory.Release(third, 4096);
    memory.Release(second, 4096);
    EXPECT_EQ(memory.ReservedBytes(), before);

    char* again = static_cast<char*>(memory.Take(4 * 4096));
    EXPECT_EQ(again, first) << "the freed neighbours did not join";
    EXPECT_EQ(again[0], 0) << "old contents came back";
    memory.Release(again, 4 * 4096);
}

TEST(ScriptMemory, RefusesMoreThanTheRegionHolds) {
    EXPECT_EQ(ScriptMemory::Get().Take(orxScriptMemorySize + 1), nullptr);
    EXPECT_EQ(ScriptMemory::Get().Take(0), nullptr);
}

TEST(Ref, KeepsAddressesOfTheRegionAndRefusesOthers) {
    auto* numbers = static_cast<std::int32_t*>(ScriptMemory::Get().Take(4096));
    numbers[3] = 7;
    orxRef<std::int32_t> ref = numbers + 3;
    EXPECT_EQ(*ref, 7);
    EXPECT_EQ(ref, numbers + 3);

    char packed[7] = {};
    writeAddress(packed + 3, numbers);
    EXPECT_EQ(readAddress<std::int32_t>(packed + 3), numbers);
    ScriptMemory::Get().Release(numbers, 4096);

    ref = nullptr;
    EXPECT_FALSE(ref);
    // A local variable lies outside the region, so storing its address throws.
    std::int32_t outside = 0;
    EXPECT_THROW(ref = &outside, orxError);
}
