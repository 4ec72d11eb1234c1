/*
 * Tests how strings, arrays, records and whole blocks of variables are created, copied and
 * released from their type descriptions. Layouts are written by hand, with offsets and sizes as a
 * module would give them, and one operation is then applied to all the variables in a block.
 * Comparing the heap's live blocks before and after shows whether each owned text or array was
 * given back. A recording stream checks that records are walked member by member.
 */
#include "core/values/typed_data.h"

#include <gtest/gtest.h>

#include "core/codes/types.h"
#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/memory/cells.h"
#include "core/threads/lock.h"
#include "core/values/variant.h"

namespace {

// Three times four, so twelve elements.
constexpr ORX_BOUNDS twelve[] = {{1, 3}, {0, 3}};

class TypedData : public testing::Test {
protected:
    void SetUp() override { ASSERT_EQ(OrxInitiate(&instance, 0), 0); }
    void TearDown() override { OrxTerminate(instance); }

    std::size_t LiveBlocks() { return instance->Heap().LiveBlocks(); }

    orxInstance* instance = nullptr;
};

// Gives the number of the error that the work throws, or 0 when it throws nothing. The inner
// lambda returns an int16_t of 0 because resultOf expects a result.
int errorOf(auto&& work) {
    return resultOf([&] {
        work();
        return int16_t{0};
    });
}

}  // namespace

TEST_F(TypedData, StringsOwnTheirText) {
    std::size_t before = LiveBlocks();
    std::string longest(32767, 'x');
    ORX_DESCR string = newStringDescr(*instance, "abc"), empty = newStringDescr(*instance, "");
    EXPECT_EQ(empty.data.Get(), nullptr);

    // The new text is a part of the string's own old text, so it must be copied before the old
    // block goes. The concatenation below reads both its operands from its target in the same way.
    setStringDescrCtx(*instance, string, textOf(string).substr(1));
    EXPECT_STREQ(string.data, "bc");
    concatDescr(*instance, string, textOf(string), textOf(string));
    EXPECT_EQ(textOf(string), "bcbc");
    setStringDescrCtx(*instance, string, longest);
    EXPECT_EQ(string.length, 32767);
    // 32767 characters are the limit. Going over gives error 14 and leaves the string as it was.
    EXPECT_EQ(errorOf([&] { concatDescr(*instance, string, longest, "y"); }), 14);
    EXPECT_EQ(errorOf([&] { setStringDescrCtx(*instance, string, longest + "y"); }), 14);
    EXPECT_EQ(textOf(string), longest);
    setStringDescrCtx(*instance, string, "short");
    // A much shorter text must not keep the large block.
    EXPECT_LT(orxHeap::SizeOf(string.data), 100u);
    setStringDescrCtx(*instance, string, "");
    EXPECT_EQ(string.data.Get(), nullptr);
    EXPECT_EQ(LiveBlocks(), before);

    ORX_DESCR copy = newStringDescr(*instance, "ABC");
    EXPECT_EQ(OrxFreeDescr(&copy), &copy);
    EXPECT_EQ(LiveBlocks(), before);
}

TEST_F(TypedData, ArraysHaveTheirBoundsBeforeTheElements) {
    ORX_ARRAY_BLOCK integers{ORX_NO_MODULE, 2, 0, 0, ORX_DATATYPE_INTEGER};
    ORX_DESCR array = newArray(instance->Heap(), integers, twelve, true);
    EXPECT_EQ(array.flags, 0x4201);
    EXPECT_EQ(array.length, 12);
    // The elements follow the block's header and its two pairs of bounds.
    EXPECT_EQ(arrayBlock(array)->Elements() - reinterpret_cast<uint8_t*>(arrayBlock(array)), 24);
    EXPECT_EQ(arrayBlock(array)->Bounds()[1].upper, 3);

    struct {
        ORX_BOUNDS bounds[2];
        // An upper bound one below the lower makes an empty dimension, 4 - 5 + 1 = 0, while two
        // below is an error. 32767 * 2 = 65534 still fits but 32768 * 2 = 65536 does not. The last
        // row has 2^32 elements, which would wrap to 0 in 32 bits and look like an empty array.
        int32_t count;
    } cases[] = {
        {{{5, 4}, {1, 9}}, 0},
        {{{5, 3}, {1, 1}}, -2364},
        {{{1, 32767}, {0, 1}}, 65534},
        {{{0, 32767}, {0, 1}}, -2368},
        {{{-32768, 32767}, {-32768, 32767}}, -2368},
    };
    for (const auto& c : cases) EXPECT_EQ(countElements(c.bounds), c.count);
    OrxFreeDescr(&array);
}

TEST_F(TypedData, VariablesAreMadeCopiedAndReleased) {
    constexpr uint16_t holdsText = 0x12, isArray = 0x13, isLock = 0x03;
    std::vector<ModuleType> moduleTypes(3);
    moduleTypes[0] = ModuleRecord{"Inner", 0, 16, 0, {{ORX_DATATYPE_VARIANT, 0, holdsText}}, {}};
    // The offsets are packed: the integer takes 2 bytes, the string descriptor 8 and the inner
    // record 16, which makes 26.
    moduleTypes[1] = ModuleRecord{"Outer",
                                  0,
                                  26,
                                  0,
                                  {{ORX_DATATYPE_INTEGER, 0},
                                   {ORX_DATATYPE_STRING, 2, holdsText},
                                   {makeType(TypeCode::Record, 0), 10, holdsText}},
                                  {}};
    moduleTypes[2] = ModuleArray{makeType(TypeCode::Record, 1), 26, {{0, 3}, {1, 3}}};
    DataTypes types{7, &moduleTypes, nullptr};
    // Offsets of plain variables count within the values block, where the record ends at 8 + 26 =
    // 34 of the 40 bytes. The array's offset counts within the separate block of descriptors.
    VariableLayout layout{0x13,
                          {{makeType(TypeCode::Lock), 0, isLock},
                           {ORX_DATATYPE_LONG, 4, 0},
                           {makeType(TypeCode::Record, 1), 8, holdsText},
                           {makeType(TypeCode::Record, 2, ORX_DATATYPE_ARRAY), 0, isArray}}};

    std::size_t before = LiveBlocks();
    auto* values = static_cast<uint8_t*>(instance->Heap().Alloc(40));
    auto* descriptors = static_cast<ORX_DESCR*>(instance->Heap().Alloc(8));
    auto apply = [&](DataOperation operation) {
        return applyDataOpToBlock(*instance, types, layout, values, descriptors, operation);
    };
    ASSERT_EQ(apply(DataOperation::Initialise), 0);
    EXPECT_FALSE(readAddress<ReentrantLock>(values)->IsMine());
    ORX_DESCR& array = descriptors[0];
    ORX_ARRAY_BLOCK* block = arrayBlock(array);
    EXPECT_EQ(array.flags, 0x4200);
    EXPECT_EQ(block->module, 7);
    // The module lists the last dimension first, so the bounds 1 to 3 from the end of its list
    // come first in the block.
    EXPECT_EQ(block->Bounds()[0].lower, 1);  // the first dimension

    uint8_t* record = values + 8;
    *reinterpret_cast<ORX_DESCR*>(record + 2) = newStringDescr(*instance, "text");
    auto& variant = *reinterpret_cast<ORX_VARIANT*>(record + 10);
    variant.type = ORX_VT_STRING;
    variant.asString = OrxAllocString("inner");
    // Index 11 is the last of the twelve elements.
    uint8_t* element = block->Elements() + 11 * block->elementSize;
    // The plain copy makes both records point to the same text. Duplicate then gives the element
    // texts of its own; without it both records would release the same blocks.
    std::memcpy(element, record, 26);
    const auto& outer = std::get<ModuleRecord>(moduleTypes[1]);
    ASSERT_EQ(applyDataOpToRecord(*instance, types, outer, element, DataOperation::Duplicate), 0);
    EXPECT_NE(reinterpret_cast<ORX_DESCR*>(element + 2)->data.Get(),
              reinterpret_cast<ORX_DESCR*>(record + 2)->data.Get());
    EXPECT_STREQ(reinterpret_cast<ORX_VARIANT*>(element + 10)->asString, "inner");

    // This element is released once here and again with the whole array, and the second pass must
    // find it empty.
    ASSERT_EQ(applyDataOpToArray(*instance, types, array, DataOperation::Release, 11), 0);
    EXPECT_EQ(reinterpret_cast<ORX_DESCR*>(element + 2)->data.Get(), nullptr);
    ASSERT_EQ(apply(DataOperation::Release), 0);
    EXPECT_EQ(variant.type, ORX_VT_EMPTY);
    EXPECT_EQ(array.data.Get(), nullptr);
    // Release empties the variables but not the two blocks that hold them, which the caller
    // allocated and frees.
    orxHeap::Free(values);
    orxHeap::Free(descriptors);
    EXPECT_EQ(LiveBlocks(), before);
}

TEST_F(TypedData, RecordsAreTransferredMemberByMember) {
    // Marks each kind of transfer in the log: a bar after raw bytes, a dollar sign after a string,
    // a question mark after a variant's type.
    struct Stream : RecordStream {
        void TransferBytes(void* value, uint16_t size) override {
            log += std::string(static_cast<char*>(value), size) + "|";
        }
        void TransferString(ORX_DESCR& string) override { log += std::string(textOf(string)) + "$"; }
        void TransferVariant(ORX_VARIANT& variant) override { log += std::to_string(variant.type) + "?"; }
        std::string log;
    } stream;
    std::vector<ModuleType> moduleTypes(2);
    moduleTypes[0] = ModuleRecord{
        "Inner", 0, 5, 0, {{makeType(TypeCode::FixedString, 3), 0}, {ORX_DATATYPE_INTEGER, 3}}, {}};
    moduleTypes[1] = ModuleRecord{
        "Outer",
        0,
        29,
        0,
        {{ORX_DATATYPE_STRING, 0}, {makeType(TypeCode::Record, 0), 8}, {ORX_DATATYPE_VARIANT, 13}},
        {}};
    // The eight dots hold the place of the string descriptor. The inner record follows at 8 with
    // "abc" and the two bytes "12" as its integer, and the zeros from 13 on make a variant of type
    // 0.
    char record[29] = "........abc12";
    *reinterpret_cast<ORX_DESCR*>(record) = newStringDescr(*instance, "text");
    transferRecord({7, &moduleTypes, nullptr}, std::get<ModuleRecord>(moduleTypes[1]), record, stream);
    // The inner record appears as its own two members and not as one run of five bytes.
    EXPECT_EQ(stream.log, "text$abc|12|0?");
    freeStringDescr(*reinterpret_cast<ORX_DESCR*>(record));
}
