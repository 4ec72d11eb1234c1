#include <gtest/gtest.h>

#include <random>
#include <string>

#include "core/instance/instance.h"
#include "memory_files.h"

// Whatever the source text is, a compile comes to its end, and success means that there is a module.

namespace {

constexpr const char* everything = R"('$cstrings save
Option Base 1
Option Compare Text
DefInt I-N
Type point
  x As Integer
  Name As String * 10
  End As Double
End Type
Global total As Long
Const limit = 3, title = "a\tb"
Declare Function near(p As point, n%) As Integer
Declare Sub beepLib Lib "user" Alias "MessageBeep" (ByVal kind%)
Function answer(control$, action%, value)
End Function
Sub Main
  Begin Dialog asking 10, 20, 200, 80, "Question", .answer
    Text 5, 5, 100, 10, "Name:"
    TextBox 5, 15, 100, 12, .name
    OptionGroup .choice
    OptionButton 5, 30, 50, 10, "One"
    OKButton 5, 60, 40, 14
  End Dialog
  Dim p(3) As point, s$, v, d As asking, o
  On Error GoTo trap
  For i = 1 To limit Step 2 ' count
    p(i).x = i * 2 ^ 2 \ 3 Mod 4 - &HFF + #1/2/93#
    If p(i).x > 1 And Not v Then Print #1, s; Tab(5); v, Else s = Mid$(s, 2, 1) & "x"
  Next i
  Do While v < 10
    v = v + 1.5: Select Case v
      Case 1, 2 To 3, Is > 5: Exit Do
      Case Else: Dialog d
    End Select
  Loop
  With p(1)
    .x = .x + near(p(1), n := 2)
  End With
  ReDim Preserve a(2 To 5, v) As Variant
  Open "file" For Input As #1 Len = 5
  Line Input #1, s: Input #1, v, i%: Close #1
  Mid(s, 1) = "y": LSet s = "z"
  While v: v = v _
    - 1: Wend
trap: Resume Next
End Sub
Function near(p As point, n%) As Integer
  If n% = 0 Then
    near = 1
  ElseIf n% < 0 Then
    Exit Function
  Else
    near = n% * near(p, n% - 1)
  End If
End Function
)";

void Compile(orxInstance* instance, const std::string& source) {
    MemoryFiles::files["main"] = source;
    MemoryFiles::files.erase("module");
    int16_t result = OrxCompile(instance, "main", "module", nullptr, nullptr, "-O -ZA", nullptr);
    if ((result == 0) != MemoryFiles::files.contains("module")) ADD_FAILURE() << result << " for\n" << source;
}

}  // namespace

TEST(DamagedSource, NeverCrashesACompile) {
    orxInstance* instance;
    ASSERT_EQ(OrxInitiate(&instance, 0), 0);
    MemoryFiles::Serve(instance);
    const std::string source = everything;
    std::mt19937 random(1);
    for (std::size_t i = 0; i <= source.size(); i++) {
        Compile(instance, source.substr(0, i));
        std::string changed = source;
        changed[random() % source.size()] = static_cast<char>(random());
        Compile(instance, changed);
        std::string shorter = source;
        Compile(instance, shorter.erase(random() % source.size(), random() % 20));
    }
    EXPECT_EQ(OrxTerminate(instance), 0);
}
