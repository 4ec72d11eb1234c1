/*
 * Replaces objects, texts and array elements while macros on other threads are using them. The
 * first test lets a host routine, called in the middle of a statement, start the replacement
 * through the static function meanwhile, and reads what the macro printed. The second lets several
 * workers resize, fill and erase the same arrays, and has the macro itself check what it reads.
 */
#include <functional>

#include "threads/shared_instance.h"

// What one macro replaces while a statement of another one has it.

namespace {

class ReplacedValues : public SharedInstance {
protected:
    void SetUp() override {
        // The base comes first, as it creates the instance. Its callback, which drops what is
        // printed, is then replaced by one that collects it.
        SharedInstance::SetUp();
        printed.clear();
        OrxSetUserIOCallBackEx(
            instance,
            [](const ORX_DESCR* text, ORX_DESCR*, orxContext*) {
                printed.append(text->data, text->length);
                return ORX_ERROR{0};
            },
            1);
        OrxRegisterFunctions(instance, {OrxMethod<&Wait>("Wait_"), OrxMethod<&AliveBehind>("AliveBehind")});
    }

    // The host's routine that the macro calls as Wait_. It finds out which thread it runs on, so
    // that meanwhile can suspend just that one.
    static int32_t Wait(orxContext* context) {
        orxThread* thread = nullptr;
        OrxContext(context, ORX_CONTEXT_THREAD, &thread);
        meanwhile(thread);
        return 0;
    }
    static int32_t AliveBehind(int32_t, Counter* counter) { return counter->Alive(); }

    // Runs Replace on a thread of its own while the other one is still in its statement. The two
    // meet in the module's variable x.
    void RunReplace() {
        orxThread* other = nullptr;
        ASSERT_EQ(OrxCreateThread(instance, &other), 0);
        ORX_MODULE module = ORX_NO_MODULE;
        ASSERT_EQ(OrxLoad(instance, "main.orb", &module), 0);
        uint16_t replace = 0;
        ASSERT_EQ(OrxFindProc(instance, module, "REPLACE", &replace), 0);
        EXPECT_EQ(OrxCallProc(other, module, replace, nullptr), 0);
        EXPECT_EQ(OrxKillThread(other), 0);
    }

    // Static, because the routines and the callback are plain functions that can't reach the
    // fixture's object.
    static inline std::function<void(orxThread*)> meanwhile;
    static inline std::string printed;
};

}  // namespace

TEST_F(ReplacedValues, LastAsLongAsTheStatementThatHasThem) {
    // Wait_ does its work while the Print statement is under way. The Counter that AliveBehind
    // then gets must not have been destroyed by Replace.
    ASSERT_EQ(Compile("main", R"(
        Dim x As Counter
        Sub Replace
            Set x = New Counter
        End Sub
        Sub Main
            Set x = New Counter
            Print AliveBehind(Wait_(), x);
        End Sub)"),
              0);
    // Suspending happens once: if Wait_ is called again after the resume, it finds false here and
    // returns, so that the statement can end.
    bool isFirst = true;
    struct {
        const char* name;
        std::function<void(orxThread*)> replace;
        ORX_ERROR result;
    } cases[] = {
        {"by a macro that the host's routine runs", [&](orxThread*) { RunReplace(); }, 0},
        {"by a thread that begins now", [&](orxThread*) { std::thread([&] { RunReplace(); }).join(); }, 0},
        {"while the run is suspended",
         [&](orxThread* thread) {
             if (std::exchange(isFirst, false)) OrxThreadSuspend(thread);
         },
         ORX_INTERRUPTED},
    };
    for (auto& [name, replace, result] : cases) {
        SCOPED_TRACE(name);
        printed.clear();
        meanwhile = replace;
        orxThread* thread = nullptr;
        ASSERT_EQ(OrxCreateThread(instance, &thread), 0);
        EXPECT_EQ(OrxRun(thread, "main.orb", ""), result);
        // Only the suspended run gets here. Its x is replaced between the suspension and the
        // resume, and then the statement has to finish normally.
        if (result) {
            RunReplace();
            EXPECT_EQ(OrxResumeThread(thread, ORX_RESUME_CONTINUE), 0);
        }
        // Basic prints a number with a place for the sign before it and a space after it, so this
        // is a 1 from Alive.
        EXPECT_EQ(printed, " 1 ");
        EXPECT_EQ(OrxKillThread(thread), 0);
    }
}

// What is written into elements that have just gone is lost, but nobody finds half a text or runs out of
// memory.
TEST_F(ReplacedValues, AreElementsOfSharedArrays) {
    FailWhenItPrints();
    // The upper bound 5 + i Mod 3 moves between 5 and 7, so that lists are resized under the other
    // threads. Errors 9 and 91 are expected when an element or object has just gone. Any other
    // one, such as 1000 for a damaged text, is printed and so fails. alive is set to 1 before the
    // call, so that a call that fails isn't taken for a dead object.
    ASSERT_EQ(Compile("main", R"(
        Type Pair
            name As String
            value As Variant
        End Type
        Global everywhere() As String
        Dim texts() As String, counters(1 To 3) As Counter, pairs() As Pair

        Sub Check(s As String)
            If s <> "" And s <> "some text" Then Error 1000
        End Sub
        Sub Change(list() As String, i As Integer)
            ReDim Preserve list(1 To 5 + i Mod 3)
            list(2) = "some text"
            Check list(2)
        End Sub
        Sub Main
            Dim i As Integer, alive As Integer, s As String
            ReDim everywhere(1 To 5)
            ReDim texts(1 To 5)
            For i = 1 To 50
                On Error Resume Next
                Change everywhere, i
                Change texts, i
                ReDim pairs(1 To 3)
                pairs(2).name = "some text"
                pairs(2).value = pairs(2).name
                Set counters(2) = New Counter
                alive = 1
                alive = counters(2).Alive
                If alive <> 1 Then Print "a dead object"
                If i Mod 10 = 0 Then Erase texts, counters, pairs
                If Err <> 0 And Err <> 9 And Err <> 91 Then s = Err & " " & Error$
                On Error Goto 0
                If s <> "" Then Print s: Exit Sub
            Next
        End Sub)"),
              0);
    RunWorkers([&](orxThread* thread, int) { EXPECT_EQ(OrxRun(thread, "main.orb", ""), 0); });
}
