/*
 * Runs instructions that put a record and then its number alone into a binary file, and read the
 * record back into a second one, whose address the macro gets as a parameter.
 */
#include <gtest/gtest.h>

#include "core/codes/types.h"
#include "core/memory/heap.h"
#include "core/values/descriptor.h"
#include "interp/machine.h"
#include "runtime/files/script_file.h"
#include "temporary_folder.h"

#pragma pack(push, 1)
// Packing puts name right behind the two bytes of number, at the offset 2 that the module's user
// type gives for the string.
struct Entry {
    int16_t number;
    ORX_DESCR name;
};
#pragma pack(pop)

TEST(RecordIo, InstructionsPutAndGetValuesAndRecords) {
    TemporaryFolder folder;
    Machine machine;
    auto* file = new ScriptFile;
    ASSERT_EQ(file->Open("entries", {.mode = FileMode::Binary}), std::errc{});
    machine.instance->fileSlots[1].file = file;
    machine.module.userTypes.push_back(ModuleRecord{
        "Entry", 0, sizeof(Entry), 0, {{ORX_DATATYPE_INTEGER, 0}, {ORX_DATATYPE_STRING, 2}}, {}});

    uint16_t putAndGet = machine.Add(R"(
        ENTER 0 0 8 4
        STATEMENT 0     ; Put #1, , first
        PUSHI_1
        PUSH_ADDR -52
        PUT_RECORD 0
        PUSHI_1
        PUT_TERM
        STATEMENT 1     ; Put #1, , first.number
        PUSHI_1
        PUSH_ADDR -52
        PUSHI_2
        PUT_BYTES
        PUSHI_1
        PUT_TERM
        STATEMENT 2     ; Get #1, 1, second
        PUSHI4 1
        PUSHI_1
        PUSH_CONTEXT
        BUILTIN 182
        PUSHI_1
        PUSH_ADDR -56
        GET_RECORD 0
        PUSHI_1
        GET_TERM
        STATEMENT 3
        LEAVE 0
    )",
                                     {makeType(TypeCode::Record, 0), makeType(TypeCode::Record, 0)});
    auto* entries = static_cast<Entry*>(machine.thread->Heap().Alloc(2 * sizeof(Entry)));
    entries[0] = {5, newStringDescr(*machine.thread, "abc")};
    EXPECT_EQ(machine.Run(putAndGet, nullptr, {&entries[0], &entries[1]}), 0);
    // 5 takes two bytes, the length 3 two more, then abc follows; the second Put adds two bytes,
    // so 2 + 2 + 3 + 2 = 9. The count is given because the text contains zero bytes.
    EXPECT_EQ(folder.Read("entries"), std::string("\5\0\3\0abc\5\0", 9));
    EXPECT_EQ(entries[1].number, 5);
    EXPECT_EQ(textOf(entries[1].name), "abc");
}
