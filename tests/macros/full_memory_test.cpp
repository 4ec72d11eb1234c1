#include <vector>

#include "core/memory/script_memory.h"
#include "macros.h"

// A macro that has no memory left gets error 7, and loses none of its texts.
TEST_F(Macros, HearWhenMemoryIsFull) {
    Compile("main", R"(
Sub Main
    Dim kept(1 To 2000), i As Integer
    On Error GoTo full
    For i = 1 To 2000
        kept(i) = String(32000, "x")
    Next
full:
    Print Err; Len(kept(i - 1)); IsEmpty(kept(i))
End Sub
)");
    constexpr std::size_t piece = 1 << 24;
    ScriptMemory& memory = ScriptMemory::Get();
    std::vector<void*> taken;
    while (void* place = memory.Reserve(piece)) taken.push_back(place);
    const std::string printed = Run("main");
    for (void* place : taken) memory.Release(place, piece);
    EXPECT_EQ(printed, " 7  32000 -1 ");
}
