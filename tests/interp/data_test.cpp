/*
 * Runs short Subs written as instruction texts and compares what they print, or the error that
 * ends them, with an expected string. The fixture builds by hand a module with a record, two array
 * types, constants and a layout of locals that the cases address by offset. A case goes from Check
 * to Show, which wraps it in a new Sub and runs it. Check also compares the heap's live blocks
 * before and after its cases, so a leftover text or array fails the test even when the output
 * matches.
 */
#include "core/codes/types.h"
#include "core/values/typed_data.h"
#include "interp/screen.h"
#include "temporary_folder.h"

// Arrays, records and texts of macros.

namespace {

// The Subs here have these variables:
//   grid(1 To 3, 0 To 1) As Integer at 56, list() As Item at 64, text As String at 72, more text at 80,
//   first As Item at 32, second As Item at 44; an Item is {count As Integer, name As String}.
// The first 32 bytes are free.
class Data : public testing::Test {
protected:
    static constexpr ORX_DATATYPE itemType = makeType(TypeCode::Record, 0);

    Data() {
        Module& module = screen.module;
        ModuleRecord item;
        item.sizeOffset = 12;
        item.members = {{ORX_DATATYPE_INTEGER, 0, 0, 0}, {ORX_DATATYPE_STRING, 4, 0x12, 0}};
        // The bounds stand here with the last dimension first: {0, 1} belongs to the second
        // subscript of grid. Types name these entries by index, so the order of the vector
        // matters.
        module.userTypes = {item, ModuleArray{ORX_DATATYPE_INTEGER, 2, {{0, 1}, {1, 3}}},
                            ModuleArray{itemType, 12, {}}};
        module.constantData.Create(screen.instance->Heap(), 16);
        // A constant is a 16-bit length followed by its characters: abc starts at offset 0 and
        // hello at 6, the second operands of ABC and HELLO.
        std::memcpy(module.constantData.At(0, 16), "\3\0abc\0\5\0hello", 14);
        module.recordOffsets.Create(screen.instance->Heap(), 4);
        writeAt<uint16_t>(module.recordOffsets.At(2, 2), 4);
    }

    std::string Show(std::string_view code) {
        // The four descriptors fill the last 32 of the 88 bytes, and PUSHA_LOC_DESCR counts from
        // there: its 8 is list at 56 + 8 = 64. PUSHA_LOC counts from the start, so its 16 lies in
        // the free bytes.
        uint16_t sub = screen.Add("ENTER 4 88 0 4\n STATEMENT 1\n" + std::string(code) + "\n LEAVE 0");
        VariableLayout& locals = screen.module.procedures[sub].locals;
        locals.variables = {{makeType(TypeCode::Integer, 1, ORX_DATATYPE_ARRAY), 0, 7, 0},
                            {makeType(TypeCode::Record, 2, ORX_DATATYPE_ARRAY), 8, 7, 0},
                            {ORX_DATATYPE_STRING, 16, 6, 0},
                            {ORX_DATATYPE_STRING, 24, 6, 0},
                            {itemType, 32, 6, 0},
                            {itemType, 44, 6, 0}};
        locals.flags = 7;
        return screen.Show(sub);
    }
    void Check(std::initializer_list<std::pair<const char*, const char*>> cases) {
        std::size_t before = screen.instance->Heap().LiveBlocks();
        for (auto [code, shown] : cases) EXPECT_EQ(Show(code), shown) << code;
        EXPECT_EQ(screen.instance->Heap().LiveBlocks(), before);
    }

    Screen screen;
};

}  // namespace

#define LIST_1_TO(upper) "PUSHI_1|PUSHI2 " upper "|PUSHA_LOC_DESCR 8|REDIM 1|"
#define LIST(subscript) "PUSHI2 " subscript "|PUSHA_LOC_DESCR 8|DYNARRAY_INDEX 1|"
#define ABC "CONST_STRING 0 0|"
#define HELLO "CONST_STRING 8 6|"

// The 4 shown first is the element's number, with the first subscript running fastest: (2 - 1) + 3
// * (1 - 0) = 4. ERASE leaves a fixed array usable with zeros in it, while REDIM fails even with
// the bounds it already has.
TEST_F(Data, FixedArraysCheckTheirSubscripts) {
    Check({
        {"PUSHI_7|PUSHI_2|PUSHI_1|PUSHA_LOC_DESCR 0|ARRAY_INDEX&SAVE 4|STORE2\n"
         "show Integer PUSH_LOC2 4\n"
         "show Integer PUSHI_2|PUSHI_1|PUSHA_LOC_DESCR 0|ARRAY_INDEX|DEREF2\n"
         "PUSHA_LOC_DESCR 0|ERASE\n"
         "show Integer PUSHI_2|PUSHI_1|PUSHA_LOC_DESCR 0|ARRAY_INDEX|DEREF2",
         " 4  7  0 "},
        {"PUSHI_3|PUSHI_1|PUSHA_LOC_DESCR 0|ARRAY_INDEX|POP", ""},
        {"PUSHI_4|PUSHI_1|PUSHA_LOC_DESCR 0|ARRAY_INDEX|POP", "E9"},
        {"PUSHI_1|PUSHI_2|PUSHA_LOC_DESCR 0|ARRAY_INDEX|POP", "E9"},
        {"PUSHI_0|PUSHI_0|PUSHA_LOC_DESCR 0|ARRAY_INDEX|POP", "E9"},
        {"PUSHI_1|PUSHI_3|PUSHI_0|PUSHI_1|PUSHA_LOC_DESCR 0|REDIM 2", "E10"},
    });
}

// Preserving allows a new upper bound, but a new lower one is error 9. From -32768 to 32767 there
// would be 65536 elements, one more than 16 bits can count; 65534 are accepted.
TEST_F(Data, DynamicArraysKeepWhatPreserveAsksFor) {
    constexpr const char* fill = LIST_1_TO("3") ABC LIST("2") "ADDL_CONST 4|STORE_DESCR|";
    std::string preserve = std::string(fill) + "PUSHI_1|PUSHI_5|PUSHA_LOC_DESCR 8|REDIM_PRESERVE 1\n"
                                               "show String " LIST("2") "ADDL_CONST 4\n"
                                               "show String " LIST("5") "ADDL_CONST 4\n" LIST("6") "POP";
    std::string erase = std::string(fill) + "PUSHA_LOC_DESCR 8|ERASE|" LIST("2") "POP";
    std::string move = std::string(fill) + "PUSHI_0|PUSHI_3|PUSHA_LOC_DESCR 8|REDIM_PRESERVE 1";
    Check({
        {LIST("1") "POP", "E9"},
        {preserve.c_str(), "abcE9"},
        {erase.c_str(), "E9"},
        {move.c_str(), "E9"},
        {LIST_1_TO("3") "PUSHI_1|PUSHI_1|PUSHA_LOC_DESCR 8|DYNARRAY_INDEX 2|POP", "E9"},
        {LIST_1_TO("0"), "E9"},
        {"PUSHI2 -32768|PUSHI2 32767|PUSHA_LOC_DESCR 8|REDIM 1", "E9"},
        {"PUSHI2 -32768|PUSHI2 32765|PUSHA_LOC_DESCR 8|REDIM 1", ""},
    });
}

// list(2).count is assigned while the right side changes the array's size.
TEST_F(Data, AnElementInUseOutlivesItsArray) {
    // An address on the stack still points into the old elements, so the 7 vanishes with them and
    // the new count shows 0. The loop ends after three passes because its counter stays there too;
    // in the new elements it would be 0 after each ReDim. COPYBK counts elements from 0: 1 is
    // list(2), and 3, behind the last one, is passed over without an error.
    Check({
        {LIST_1_TO("3") "PUSHI_7|" LIST("2") LIST_1_TO("3000") "STORE2\n show Integer " LIST("2") "DEREF2",
         " 0 "},
        {LIST_1_TO("3") "PUSHI_7|" LIST("2") "PUSHA_LOC_DESCR 8|ERASE|STORE2|" LIST("2") "POP", "E9"},
        // For list(1).count = 1 To 3, with a ReDim in each pass
        {LIST_1_TO("3") "PUSHA_LOC 0|" LIST(
             "1") "PUSHI_1|PUSHI_3|PUSHI_1|FOR_ENTER_I 4 8 253 end\n"
                  "body:\n STATEMENT 2\n show Integer PUSHI_5\n" LIST_1_TO(
                      "2000") "STATEMENT 3|FOR_NEXT_I 0 4 8 253 body\n end: \n",
         " 5  5  5 "},
        // The value goes back through the element's number instead.
        {LIST_1_TO("3") "PUSHI_7|PUSHI_0|PUSHI_1|PUSHA_LOC_DESCR 8|COPYBK 1 3 0 0\n show Integer " LIST(
             "2") "DEREF2",
         " 7 "},
        {LIST_1_TO("3") ABC "PUSHI_2|PUSHI_1|PUSHA_LOC_DESCR 8|COPYBK 1 2 0 0\n"
                            "show String " LIST("2") "ADDL_CONST 4",
         "abc"},
        {LIST_1_TO("3") "PUSHI_7|PUSHI_0|PUSHI_3|PUSHA_LOC_DESCR 8|COPYBK 1 3 0 0\n show Integer PUSHI_1",
         " 1 "},
    });
}

// The second Item must keep abc when the first gets hello, and copying a record onto itself must
// not lose its text. The low 16 bits of 123456 alone would show as 57920.
TEST_F(Data, RecordsOwnTheirTexts) {
    Check({
        {ABC
         "PUSHA_LOC 36|STORE_DESCR|PUSHI_5|PUSHA_LOC 32|STORE2|PUSHA_LOC 32|PUSHA_LOC 44|COPY_RECSTR 0|" HELLO
         "PUSHA_LOC 36|STORE_DESCR|PUSHA_LOC 32|PUSHA_LOC 32|COPY_RECSTR 0\n"
         "show String PUSHA_LOC 36\n show String PUSHA_LOC 48\n show Integer PUSH_LOC2 44",
         "helloabc 5 "},
        {"PUSHI4 123456|PUSHA_LOC 32|STORE4|PUSHA_LOC 32|PUSHA_LOC 16|COPY_REC 2\n show Long PUSH_LOC4 16",
         " 123456 "},
    });
}

TEST_F(Data, FixedTextsAreFilledWithBlanks) {
    Check({
        {"show String CONST_STRING_L 0 6", "hello"},
        {ABC "PUSHA_LOC 16|STORE_FIXED 5\n show String PUSHA_LOC 16|GET_FIXED 5 24", "abc  "},
        {HELLO "PUSHA_LOC 16|STORE_FIXED 4\n show String PUSHA_LOC 16|GET_FIXED 4 24", "hell"},
        {ABC "PUSHA_LOC_DESCR 16|STORE_DESCR\n"
             "show String PUSHA_LOC_DESCR 16|PUSHA_LOC_DESCR 16|STRCAT 24",
         "abcabc"},
    });
}

TEST_F(Data, RecordsGoThroughFiles) {
    TemporaryFolder folder;
    Check({
        {ABC "PUSHA_LOC 36|STORE_DESCR|PUSHI_5|PUSHA_LOC 32|STORE2\n"
             "PUSHI_0|PUSHI_1|PUSHI_4|" HELLO "PUSH_CONTEXT|BUILTIN 149\n"
             "PUSHI_1|DUP2|PUSHA_LOC 32|PUT_RECORD 0|PUT_TERM\n"
             "PUSHI_1|DUP2|PUSHA_LOC 36|PUSHI_0|PUT_STRING|PUT_TERM\n"
             "PUSHI4 1|PUSHI_1|PUSH_CONTEXT|BUILTIN 182\n"
             "PUSHI_1|DUP2|PUSHA_LOC 44|GET_RECORD 0|DUP2|PUSHA_LOC 16|PUSHI_2|GET_BYTES|GET_TERM\n"
             "PUSHI_1|PUSH_CONTEXT|BUILTIN 15\n"
             "show Integer PUSH_LOC2 44\n show String PUSHA_LOC 48\n show Integer PUSH_LOC1 16",
         " 5 abc 97 "},
        {"PUSHI_1|DUP2|PUSHA_LOC 32|PUT_RECORD 0|PUT_TERM", "E52"},
    });
    // The record gives two bytes of count, two of length and abc; PUT_STRING adds abc without a
    // length: 2 + 2 + 3 + 3 = 10.
    EXPECT_EQ(folder.Read("hello"), std::string("\5\0\3\0abcabc", 10));
}
