#include <vector>

#include "core/memory/script_memory.h"
#include "macros.h"

// A macro that has no memory left gets error 7, and loses none of its texts. Erase frees them, though the
// array is larger than what is left.
TEST_F(Macros, HearWhenMemoryIsFull) {
    const char* const types[] = {"Variant", "String"};
    for (const std::string type : types) {
        Compile(type, "Sub Main\nDim kept(1 To 32767) As " + type + R"(, i As Integer, count As Integer
    On Error GoTo full
    For i = 1 To 32767
        kept(i) = String(32000, "x")
    Next
full:
    count = i - 1
    Print Err; Len(kept(count)); Len(kept(i));
    On Error GoTo 0
    Erase kept
    Print Len(kept(1));
    For i = 1 To count
        kept(i) = String(32000, "y")
    Next
    Print Len(kept(count))
End Sub
)");
    }
    constexpr std::size_t piece = 1 << 24;
    ScriptMemory& memory = ScriptMemory::Get();
    std::vector<void*> taken;
    while (void* place = memory.Reserve(piece)) taken.push_back(place);
    for (const char* type : types) EXPECT_EQ(Run(type), " 7  32000  0  0  32000 ") << type;
    for (void* place : taken) memory.Release(place, piece);
}
