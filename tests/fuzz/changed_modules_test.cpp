/*
 * Compiles a few macros into modules, damages the modules and runs them in the engine. One test
 * changes single bytes, the other single instructions through changeCode(). Both take the same
 * table of macros and name the macro and the change in the trace, so that a failure can be made
 * again. The result of a changed module isn't checked, as an error is as good as a run; a crash or
 * a report of the sanitizers is what fails.
 */
#include <gtest/gtest.h>

#include <string>

#include "fuzz/code_changes.h"
#include "fuzz/targets.h"

// Modules without a checksum, as older writers made them, run with any one byte or instruction changed. What
// the engine can't accept it refuses; nothing else may happen, and the sanitizers watch.

static constexpr struct {
    const char* what;
    // Each source must compile and, unchanged, run without an error that stays untrapped. In
    // "Error handlers", for example, runs is 1 on the first run, so 1 / (runs - 1) divides by
    // zero; the trap then sets v to Null and resumes at Behind, and the run still ends with 0.
    const char* source;
} macros[] = {
    {"Texts and Variants", R"(
        Dim total
        Sub Add(text As String, value)
            text = text + CStr(value) & "-" & Left("abc", 2)
            total = total + value
        End Sub
        Sub Main
            Dim words As String, i As Integer, v
            For i = 1 To 3
                v = i * 1.5
                Add words, v
            Next
            Mid(words, 2, 1) = "x"
            Print words; total; Len(words)
        End Sub)"},
    {"Records and arrays", R"(
        Type Item
            count As Integer
            name As String
            code As String * 4
        End Type
        Function Longest(names() As String) As Long
            Dim i, most As Long
            For i = LBound(names) To UBound(names)
                If Len(names(i)) > most Then most = Len(names(i))
            Next
            Longest = most
        End Function
        Sub Main
            Dim items(1 To 3) As Item, names() As String, i As Integer
            ReDim names(2)
            For i = 1 To 3
                items(i).count = i
                items(i).name = String(i, "n")
                items(i).code = items(i).name
                names(i - 1) = items(i).name & items(i).code
            Next
            items(1) = items(3)
            ReDim Preserve names(5)
            Print Longest(names); items(1).name
            Erase names
        End Sub)"},
    {"Error handlers", R"(
        Global sum As Double
        Sub Fail(number As Integer)
            Error number
        End Sub
        Sub Main
            Static runs As Long
            Dim v As Variant
            On Error GoTo Trap
            runs = runs + 1
            sum = sum + runs
            Fail 5
            v = 1 / (runs - 1)
            On Error Resume Next
            Fail 6
            Print sum; Err; v
            Exit Sub
Trap:
            Select Case Err
                Case 5: Resume Next
                Case Else: v = Null: Resume Behind
            End Select
Behind:
            Print "after"; IsNull(v)
        End Sub)"},
    {"Objects of a host", R"(
        Function Copy(n As Node, text As String) As Node
            Dim made As New Node
            made.Size = n.Size + Len(text)
            Set Copy = made
        End Function
        Sub Main
            Dim n As Node, list(1 To 2) As Node, i As Integer, d As Double, s As String, v
            Set n = Root.Make("abc", 5)
            Set n.Inner = New Node
            Set list(2) = Copy(n.Inner, "text")
            s = "text": v = "value"
            v = Root.Change(i, d, s, v) + Book.Child(1).Title(s, last:=v)
            Set v = list(2)
            Set n = v
            Print n.Size; n Is list(2); i; d; s
        End Sub)"},
    {"Objects of an automation library", R"(
        Sub Main
            Dim leaf As New Leaf, twig As Leaf, other As object, l As Long, d As Double, s As String, v
            s = "text": v = "value"
            v = leaf.Change(l, d, s, v, other)
            Set twig = leaf.Child.Child
            twig.Size = l
            s = leaf.Take(l, s & "b", v, other)
            Set other = twig
            v = other.Title(s, v, last:=l)
            other.Draw other, "c"
            Print l; d; s; v
        End Sub)"},
};

static ORX_ERROR run(const std::string& module) {
    return fuzzModule(reinterpret_cast<const uint8_t*>(module.data()), module.size());
}

TEST(ChangedModules, RunWithoutHarm) {
    for (auto [what, source] : macros) {
        std::string module = compileForFuzzing(source, "-ZA");
        ASSERT_FALSE(module.empty()) << what;
        // A module that failed already unchanged would stop at the same place after many of the
        // changes, and they would test little.
        EXPECT_EQ(run(module), 0) << what;
        // The reference changes the module itself, and the distance of the byte from the start
        // gives its offset for the trace.
        for (char& byte : module) {
            SCOPED_TRACE(std::string(what) + ", byte " + std::to_string(&byte - module.data()));
            char right = byte;
            // Flips the lowest or the highest bit: 0x05 becomes 0x04, a neighbouring value, or
            // 0x85, a far larger or negative one.
            for (int change : {1, 0x80}) {
                byte = char(right ^ change);
                run(module);
            }
            // Put back, so that the next module again differs from the right one in a single byte.
            byte = right;
        }
    }
}

TEST(ChangedModules, RunOtherInstructionsWithoutHarm) {
    for (auto [what, source] : macros) {
        std::string module = compileForFuzzing(source, "-O -ZA");
        // The seed alone decides the change, so the number in the trace is enough to repeat it.
        for (unsigned seed = 0; seed < 1000; seed++) {
            SCOPED_TRACE(std::string(what) + ", change " + std::to_string(seed));
            // A fresh copy for each seed keeps the changes from adding up.
            std::string changed = module;
            changeCode(reinterpret_cast<uint8_t*>(changed.data()), changed.size(), seed);
            run(changed);
        }
    }
}
