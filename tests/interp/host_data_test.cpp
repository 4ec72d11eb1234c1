/*
 * Uses the functions with which a host creates, changes and reads strings and arrays for macros,
 * without running a macro. Descriptors come from a thread or an instance and must be emptied
 * through the same functions. Two tests compare the heap's live blocks at the start and the end,
 * so a value left behind shows up.
 */
#include "core/codes/types.h"
#include "core/values/array.h"
#include "interp/machine.h"

// Strings and arrays that hosts make and read.

TEST(HostStrings, LieOnTheHeapOfTheThread) {
    Machine machine;
    std::size_t before = machine.instance->Heap().LiveBlocks();
    EXPECT_EQ(OrxCreateSzDescr(machine.thread, nullptr).data.Get(), nullptr);
    EXPECT_EQ(OrxCreateStringDescr(nullptr, "abc", 3).data.Get(), nullptr);
    ORX_DESCR string = OrxCreateSzDescr(machine.thread, "abc");
    EXPECT_EQ(string.length, 3);
    // The length counts, not a zero in the text. A text of 32768 characters, one above the largest
    // signed 16-bit number, gives error 14 and leaves the old value in place; an empty one gives
    // back the memory.
    EXPECT_EQ(OrxSetStringDescr(machine.thread, &string, "a\0c", 3), 0);
    EXPECT_EQ(textOf(string), std::string_view("a\0c", 3));
    EXPECT_EQ(OrxSetStringDescr(machine.thread, &string, std::string(32768, 'x').c_str(), 32768), 14);
    EXPECT_EQ(string.length, 3);
    EXPECT_EQ(OrxSetStringDescr(machine.thread, &string, nullptr, 0), 0);
    EXPECT_EQ(string.data.Get(), nullptr);
    EXPECT_EQ(machine.instance->Heap().LiveBlocks(), before);
}

TEST(HostArrays, ShowTheirShapeAndElements) {
    Machine machine;
    std::size_t before = machine.instance->Heap().LiveBlocks();
    constexpr ORX_BOUNDS bounds[] = {{0, 1}, {0, 2}};
    ORX_DESCR array{};
    ASSERT_EQ(OrxInitArrayDescr(machine.instance, ORX_NO_MODULE, 2, bounds, ORX_DATATYPE_STRING, &array), 0);
    ORX_ARRAY_INFO info;
    EXPECT_EQ(OrxGetArrayInfo(&array, &info, sizeof info), 0);
    EXPECT_EQ(info.dimensions, 2);
    EXPECT_EQ(info.elementType, ORX_DATATYPE_STRING);
    EXPECT_EQ(info.elementSize, 8);
    ORX_BOUNDS read[2];
    EXPECT_EQ(OrxGetArrayBounds(&array, read, 1), -2367);
    EXPECT_EQ(OrxGetArrayBounds(&array, read, 2), 0);
    EXPECT_EQ(read[1].upper, 2);

    void* element = nullptr;
    constexpr int16_t last[] = {1, 2}, outside[] = {2, 0};
    EXPECT_EQ(OrxGetArrayElement(&array, outside, 2, &element), 9);
    ASSERT_EQ(OrxGetArrayElement(&array, last, 2, &element), 0);
    // The first subscript runs fastest: element (1, 2) has number 1 + 2 * 2 = 5, the last of six.
    // The array owns the text stored in it, so clearing the array must free both.
    EXPECT_EQ(element, static_cast<ORX_DESCR*>(info.elements.Get()) + 5);
    *static_cast<ORX_DESCR*>(element) = OrxCreateSzDescr(machine.thread, "text");

    constexpr ORX_BOUNDS more[] = {{0, 1}, {0, 3}};
    // Only the last bound grows, so the element keeps number 5. Its address has to be fetched
    // again, since the elements may have moved.
    EXPECT_EQ(OrxRedim(machine.instance, &array, more, 2, 1), 0);
    ASSERT_EQ(OrxGetArrayElement(&array, last, 2, &element), 0);
    EXPECT_EQ(textOf(*static_cast<ORX_DESCR*>(element)), "text");
    EXPECT_EQ(OrxClearArrayDescr(machine.instance, &array), 0);
    EXPECT_EQ(array.flags, 0);
    EXPECT_EQ(machine.instance->Heap().LiveBlocks(), before);
}

TEST(HostArrays, RefuseWhatTheyCantHold) {
    Machine machine;
    ModuleRecord point;
    point.sizeOffset = 6;
    machine.module.userTypes.emplace_back(point);
    constexpr ORX_DATATYPE record = makeType(TypeCode::Record, 0);
    // Bounds of 5 To 4 make an empty array and are accepted, but 5 To 3 is refused, as are 65536
    // elements. A record type is an index into a module's types and needs the handle of that
    // module. After a refusal the descriptor stays empty, and clearing it still succeeds.
    struct {
        ORX_DATATYPE type;
        ORX_MODULE module;
        ORX_BOUNDS bounds;
        ORX_ERROR error;
        uint16_t flags;
    } cases[] = {
        {ORX_DATATYPE_INTEGER, ORX_NO_MODULE, {5, 4}, 0, 0x4203},
        {record, Machine::handle, {1, 9}, 0, 0x4201},
        {record, Machine::handle + 1, {1, 9}, -1053, 0},
        {ORX_DATATYPE_INTEGER | ORX_DATATYPE_BYVAL, ORX_NO_MODULE, {1, 9}, -2334, 0},
        {ORX_DATATYPE_VOID, ORX_NO_MODULE, {1, 9}, -2286, 0},
        {ORX_DATATYPE_INTEGER, ORX_NO_MODULE, {5, 3}, -2364, 0},
        {ORX_DATATYPE_INTEGER, ORX_NO_MODULE, {-32768, 32767}, -2368, 0},
    };
    for (const auto& c : cases) {
        ORX_DESCR array{};
        EXPECT_EQ(OrxInitArrayDescr(machine.instance, c.module, 1, &c.bounds, c.type, &array), c.error)
            << c.type;
        EXPECT_EQ(array.flags, c.flags) << c.type;
        EXPECT_EQ(OrxClearArrayDescr(machine.instance, &array), 0);
    }
}
