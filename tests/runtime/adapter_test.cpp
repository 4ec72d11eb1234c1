/*
 * Checks the adapter that lets a C++ function be called with arguments from a stack of cells, and
 * the table that finds such calls by routine id. Each adapter test lays out one page by hand, with
 * the context at its start and the stack growing upwards from offset 1024. It pushes the place of
 * the result first, then the arguments from last to first, then the context's cell, and passes the
 * end of the stack on. What the called function received comes back through `seen`.
 */
#include "runtime/builtins/adapter.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>

#include "core/errors/error.h"
#include "core/memory/script_memory.h"

namespace {

std::string seen;

ORX_DESCR describe(orxContext&, int16_t integer, const ORX_DESCR& text, double number,
                   NumberTarget<int32_t> target, ORX_CURRENCY currency, const ORX_VARIANT& variant) {
    seen = std::to_string(integer) + " " + text.data.Get() + " " + std::to_string(number) + " " +
           std::to_string(currency) + " " + std::to_string(variant.asLong);
    target.Store(77);
    return {0, 5, text.data};
}

int16_t negative(orxContext&) {
    return -2;
}

}  // namespace

class Adapter : public testing::Test {
protected:
    Adapter() { std::memset(memory, 0, ScriptMemory::pageSize); }
    ~Adapter() { ScriptMemory::Get().Release(memory, ScriptMemory::pageSize); }

    template <typename T>
    void Push(T value) {
        writeAt<T>(top, value);
        top += roundToCells(sizeof value);
    }
    void PushAddress(const void* address) { Push<uint32_t>(orxCellOf(address)); }

    // Has to be declared before `top` and `context`, whose initializers are computed from it.
    uint8_t* memory = static_cast<uint8_t*>(ScriptMemory::Get().Take(ScriptMemory::pageSize));
    uint8_t* top = memory + 1024;
    orxContext& context = *reinterpret_cast<orxContext*>(memory);
};

TEST_F(Adapter, ReadsEveryKindOfArgumentAndStoresTheResult) {
    char* characters = reinterpret_cast<char*>(memory + 64);
    std::strcpy(characters, "hello");
    ORX_DESCR text{0, 5, characters};
    auto* textVariable = new (memory + 80) ORX_DESCR(text);
    auto* result = new (memory + 88) ORX_DESCR{};
    // The odd offsets here and at `target` make the adapter read and store where nothing is
    // aligned.
    auto* variant = new (memory + 101) ORX_VARIANT{};
    variant->asLong = 99;
    uint8_t* target = memory + 131;

    PushAddress(result);
    PushAddress(variant);
    Push<ORX_CURRENCY>(-12500);
    PushAddress(target);
    Push(2.5);
    PushAddress(textVariable);
    // An Integer uses the low half of its cell: 0xfffe is -2, and the 0x7777 above it must be
    // ignored.
    Push<int32_t>(0x7777fffe);
    PushAddress(&context);
    BuiltinAdapter<describe, ORX_DATATYPE_STRING>::Call(context, top);

    EXPECT_EQ(seen, "-2 hello 2.500000 -12500 99");
    EXPECT_EQ(readAt<int32_t>(target), 77);
    EXPECT_EQ(result->length, 5);
    EXPECT_EQ(result->data.Get(), characters);
}

TEST_F(Adapter, AnIntegerResultTakesHalfItsCell) {
    // A number is returned in the pushed cell itself, not through an address. Storing -2 replaces
    // 0xaaaa by 0xfffe and must leave the upper 0x7777 alone.
    Push<uint32_t>(0x7777aaaa);
    PushAddress(&context);
    BuiltinAdapter<negative, ORX_DATATYPE_INTEGER>::Call(context, top);
    EXPECT_EQ(readAt<uint32_t>(memory + 1024), 0x7777fffe);
}

TEST(BuiltinTable, HasARoutineForEachRow) {
    for (size_t id = 0; id < builtinEntries.size(); id++)
        EXPECT_TRUE(builtinEntries[id].call)
            << builtinTable[id].name << " has no function: write one in engine/runtime/ and enter it in "
            << "the `handlers` of its file";
}

TEST(BuiltinTable, TellsNamesOfRoutines) {
    EXPECT_STREQ(builtinName(254), "InputB");
    EXPECT_STREQ(builtinName(builtinCount), "Illegal Builtin");
    EXPECT_STREQ(builtinName(666), "Illegal Builtin");
}

TEST_F(Adapter, HandlersEnterThemselvesInTheTable) {
    BuiltinEntry& entry = builtinEntries[uint16_t(BuiltinId::FreeFile)];
    // The table is shared by the whole program, so the row is copied before the handler replaces
    // it and put back before anything is checked.
    BuiltinEntry before = entry;
    BuiltinHandlers handlers{builtinHandler<BuiltinId::FreeFile, negative>};
    Push<uint32_t>(0);
    PushAddress(&context);
    entry.call(context, top);
    entry = before;
    EXPECT_EQ(readAt<int16_t>(memory + 1024), -2);
}
