/*
 * Lets all workers lengthen, cut and read the same two texts, one global and one of the module.
 * The texts consist of the letter x alone, so any other content shows that a reader got something
 * half written. The macro prints what it finds, and printing fails the test.
 */
#include "threads/shared_instance.h"

// Texts that several threads lengthen and read at the same time.

namespace {

class SharedTexts : public SharedInstance {};

}  // namespace

TEST_F(SharedTexts, AreWholeForEverybody) {
    FailWhenItPrints();
    // Lengthen gets the shared variable itself, so s may change between its lines. Beyond 2000
    // characters the texts start anew, which also lets them shrink under a reader.
    ASSERT_EQ(Compile("main", R"(
        Global everywhere As String
        Dim own As String

        Sub Check(s As String, what As String)
            If s <> String$(Len(s), "x") Then Print what; ": "; s
        End Sub
        Sub Lengthen(s As String, more As String)
            s = s + more
            s = s & more & more
            If InStr(s, "y") > 0 Then Print "a letter that nobody wrote"
            Check Mid$(s, 2, 40), "by reference"
        End Sub
        Sub Main
            Dim i As Integer
            For i = 1 To 100
                own = own + "x"
                everywhere = everywhere & "x" & "xx"
                Lengthen own, "x"
                Lengthen everywhere, "xxx"
                Check Right$(own, 20), "own"
                Check Left$(everywhere, 20), "everywhere"
                If Len(own) > 2000 Then own = ""
                If Len(everywhere) > 2000 Then everywhere = "x"
            Next
        End Sub)"),
              0);
    RunWorkers([&](orxThread* thread, int) { EXPECT_EQ(OrxRun(thread, "main.orb", ""), 0); });
}
