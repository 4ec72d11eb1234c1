/*
 * Checks the pools that hold a module's names and constant data, and the signatures by which types
 * and procedures are compared. The string pool hands out indexes in order of adding, the data pool
 * hands out offsets that are multiples of 4 and reuses bytes it already has. The signature tests
 * fill a list of module types first, because record and array types refer to its entries by
 * position.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "compiler/module/data_pool.h"
#include "compiler/module/string_pool.h"
#include "core/codes/types.h"
#include "core/instance/instance.h"
#include "core/modules/signatures.h"

TEST(ModulePools, NamesGetTheirIndexes) {
    // The result and index are those of adding "a" after "A" and "B".
    struct Case {
        PoolDuplicates mode;
        bool caseSensitive;
        int16_t result;
        uint16_t index;
        std::string_view packed;
    };
    using namespace std::string_view_literals;
    // Refusing a duplicate still reports the index of the name that is there: index was 1 after
    // "B" and goes back to 0. When case matters, or duplicates are appended, "a" becomes the third
    // name.
    for (const Case& c : {
             Case{PoolDuplicates::Refuse, false, poolNamePresent, 0, "A\0B\0\0"sv},
             Case{PoolDuplicates::Refuse, true, 0, 2, "A\0B\0a\0\0"sv},
             Case{PoolDuplicates::Reuse, false, 0, 0, "A\0B\0\0"sv},
             Case{PoolDuplicates::Append, false, 0, 2, "A\0B\0a\0\0"sv},
         }) {
        StringPool pool(c.mode, c.caseSensitive);
        uint16_t index = 0;
        pool.Add("A", index);
        pool.Add("B", index);
        EXPECT_EQ(pool.Add("a", index), c.result);
        EXPECT_EQ(index, c.index);
        // Every name ends in a zero byte and one more ends the pool, hence the sv literals, which
        // keep such bytes.
        EXPECT_EQ(pool.Packed(), c.packed);
    }
}

TEST(ModulePools, NamesStopAtTheirLimit) {
    StringPool pool(PoolDuplicates::Append);
    uint16_t index = 0;
    // With its own zero byte and the final one this name makes 65510 bytes. "yy" would need 3 more
    // and is refused, "y" needs 2 and fills the pool exactly. The refused names use up no index,
    // so "y" gets 1.
    std::string longName(65508, 'x');
    EXPECT_EQ(pool.Add("", index), poolEmptyName);
    EXPECT_EQ(pool.Add(longName, index), 0);
    EXPECT_EQ(pool.Add("yy", index), poolFull);
    EXPECT_EQ(pool.Add("y", index), 0);
    EXPECT_EQ(pool.Packed().size(), StringPool::limit);
    EXPECT_EQ(index, 1);
}

TEST(ModulePools, DataIsStoredOnce) {
    DataPool pool;
    // Errors are negative, so one number can carry either the error or the offset.
    auto add = [&pool](std::string_view bytes) {
        uint32_t offset = 0;
        int16_t error = pool.Add(bytes.data(), uint32_t(bytes.size()), offset);
        return error ? int(error) : int(offset);
    };
    EXPECT_EQ(add("abcdefghij"), 0);
    // The first item is padded to 12 bytes, so the longer one finds a zero where its "k" should be
    // and is appended.
    EXPECT_EQ(add("abcdefghijk"), 12);
    EXPECT_EQ(add("abcdefghijk"), 12);
    EXPECT_EQ(add("efgh"), 4);
    EXPECT_EQ(add("ijk"), 20);
    // A match may run across the padding of one item into the next: "ij" and two zeros at 8, "abc"
    // at 12.
    EXPECT_EQ(add(std::string("ij\0\0abc", 7)), 8);
    // The bytes stand at 1 and 13, but neither is a multiple of 4, so they are stored again at 24
    // and padded to 28.
    EXPECT_EQ(add("bcd"), 24);
    EXPECT_EQ(add(""), 0);
    EXPECT_EQ(pool.Size(), 28u);
}

TEST(ModulePools, ItemsOfFrequentWordsAreFoundWhereTheyStandFirst) {
    DataPool pool;
    for (unsigned number = 0; number < 340; number++) {
        std::string item;
        // The bit of 1024 makes the loop run ten times whatever the number, so an item has ten
        // words of four letters. For number 1 the value is 37, giving ones, zero, ones, zero,
        // zero, ones and four times zero.
        for (unsigned digits = number * 37 % 1024 | 1024; digits > 1; digits /= 2)
            item += digits % 2 ? "ones" : "zero";
        // Appends none, one or both of the letters, so that items also end inside a word.
        item.append("xy", number % 3);

        std::string_view data(reinterpret_cast<const char*>(pool.Bytes()), pool.Size());
        // A plain search gives the expected place, skipping matches that aren't at a multiple of
        // 4.
        size_t expected = data.find(item);
        while (expected != data.npos && expected % 4) expected = data.find(item, expected + 1);
        uint32_t offset = 0;
        EXPECT_EQ(pool.Add(item.data(), uint32_t(item.size()), offset), 0);
        // When nothing was found, npos is larger than the size and the item belongs at the old
        // end. All items together take at most 340 * 44 = 14960 bytes, so no block boundary moves
        // them.
        EXPECT_EQ(offset, std::min(expected, data.size())) << number;
    }
}

TEST(ModulePools, ItemsStayInsideTheirBlocks) {
    DataPool pool;
    uint32_t offset = 0;
    std::string most(0x3ff8, 'x');
    EXPECT_EQ(pool.Add(most.data(), 0x3ff8, offset), 0);
    // These 8 bytes would end at exactly 0x4000, yet they are expected to start the next block.
    EXPECT_EQ(pool.Add("12345678", 8, offset), 0);
    EXPECT_EQ(offset, 0x4000u);
    EXPECT_EQ(pool.Add(std::string(0x4001, 'y').data(), 0x4001, offset), -2153);

    uint16_t place = 0;
    for (char c : {'a', 'b', 'c'})
        EXPECT_EQ(pool.AddChecked(std::string(0x3ff0, c).data(), 0x3ff0, place), 0);
    // The three large items reach up to 0xfff0, and 27 bytes more would cross 0x10000, where a
    // 16-bit place can't point.
    EXPECT_EQ(pool.AddChecked("beyond what 16 bits can say", 27, place), -2153);
}

class Signatures : public testing::Test {
protected:
    void SetUp() override { ASSERT_EQ(OrxInitiate(&instance, 0), 0); }
    void TearDown() override { OrxTerminate(instance); }

    orxInstance* instance = nullptr;
    std::vector<ModuleType> list;
    SignatureTypes Types() { return {*instance, list}; }
};

// The expected values are fixed numbers, so a change in how signatures are computed shows here.
// The two spellings of Main must agree.
TEST_F(Signatures, NeverChange) {
    constexpr ORX_DATATYPE integer = ORX_DATATYPE_INTEGER;
    EXPECT_EQ(typeSignature(Types(), integer), 0x2a90d46bu);
    EXPECT_EQ(typeSignature(Types(), makeType(TypeCode::FixedString, 10)), 0x0c1e62d1u);
    EXPECT_EQ(procSignature(Types(), "Main", ORX_DATATYPE_VOID, {}), 0x92be5b11u);
    EXPECT_EQ(procSignature(Types(), "mAIN", ORX_DATATYPE_VOID, {}), 0x92be5b11u);
    EXPECT_EQ(procSignature(Types(), "F", ORX_DATATYPE_LONG, {integer}), 0x5470aee0u);
    EXPECT_EQ(recordSignature(Types(), {.name = "R", .members = {{integer}}, .memberNames = {"a"}}),
              0x9fb74ee1u);
}

TEST_F(Signatures, TellTypesApart) {
    // The second argument is a position in the list: records at 0 and 1, which differ in
    // signature, then arrays at 2 and 3, which differ in upper bound.
    ORX_DATATYPE record = makeType(TypeCode::Record, 0), otherRecord = makeType(TypeCode::Record, 1);
    ModuleRecord recordType;
    recordType.name = "R";
    ModuleArray arrayType;
    arrayType.elementType = ORX_DATATYPE_LONG;
    for (uint32_t signature : {1, 2}) {
        recordType.signature = signature;
        list.emplace_back(recordType);
    }
    for (int16_t upper : {5, 6}) {
        arrayType.bounds = {{0, upper}};
        list.emplace_back(arrayType);
    }
    auto parameter = [this](ORX_DATATYPE type) {
        return procSignature(Types(), "P", ORX_DATATYPE_VOID, {type});
    };
    constexpr ORX_DATATYPE array = ORX_DATATYPE_LONG | ORX_DATATYPE_ARRAY;
    std::vector<uint32_t> signatures{
        parameter(ORX_DATATYPE_VARIANT),
        parameter(ORX_DATATYPE_VARIANT | ORX_DATATYPE_OPTIONAL),
        parameter(ORX_DATATYPE_LONG),
        parameter(ORX_DATATYPE_LONG | ORX_DATATYPE_BYVAL),
        parameter(array | ORX_DATATYPE_DYNAMIC),
        parameter(array | 2 << 16),
        parameter(array | 3 << 16),
        parameter(record),
        parameter(otherRecord),
        parameter(makeType(TypeCode::FixedString, 10)),
        parameter(makeType(TypeCode::FixedString, 11)),
    };
    // unique sees neighbours alone, so equal signatures must first be brought together.
    std::sort(signatures.begin(), signatures.end());
    EXPECT_EQ(std::unique(signatures.begin(), signatures.end()), signatures.end());
    // A Global's record is compared member by member, not by its signature.
    EXPECT_EQ(typeSignature(Types(), record), typeSignature(Types(), otherRecord));
}
