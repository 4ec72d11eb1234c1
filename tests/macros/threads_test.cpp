/*
 * Runs macros on several system threads at once, or interrupts one and resumes it, and checks that
 * no work is lost, repeated or mixed up. A script thread belongs to the instance, and OrxRun or
 * OrxCallProc uses it on the calling system thread. Interruptions come from a registered routine,
 * from the host's callback or from Stop; each gives ORX_INTERRUPTED, after which OrxResumeThread
 * carries on. Two tests look at the end of an instance whose threads are suspended or still
 * running.
 */
#include <atomic>
#include <chrono>
#include <thread>

#include "core/orx_class.h"
#include "macros.h"

// Script threads on several threads of the operating system share the module's variables.
TEST_F(Macros, ShareVariablesBetweenThreads) {
    // The threads overwrite s, v, common and number all the time, so own may hold another thread's
    // item. Work therefore checks the form alone: the shortest text, "text 1", has 6 characters. A
    // torn value leaves the function early with the result 0.
    Compile("shared", R"(
        Type Item
            name As String
            value As Variant
        End Type
        Dim s As String, v, common As Item, number As Double

        Function Work(seed As Long) As Long
            Dim i As Long, own As Item, kept As String
            For i = 1 To 3000
                s = "text " & i + seed
                v = s
                kept = v
                own.name = kept
                own.value = i
                common = own
                own = common
                number = i / 2
                If Left$(kept, 5) <> "text " Or Len(own.name) < 6 Or own.value < 1 Then Exit Function
            Next
            Work = i
        End Function
    )");
    ORX_MODULE module = 0;
    ASSERT_EQ(OrxLoad(instance, "shared", &module), 0);
    // Sized beforehand, so the elements stay in place while each thread writes to its own.
    std::vector<int32_t> results(4);
    {
        std::vector<std::jthread> workers;
        for (int32_t& result : results) {
            workers.emplace_back([&] {
                orxThread* own = nullptr;
                EXPECT_EQ(OrxCreateThread(instance, &own), 0);
                // The place of the result gives the seeds 0, 1000, 2000 and 3000.
                int32_t seed = int32_t(&result - results.data()) * 1000;
                // The place for the function's result comes first, then the addresses of the
                // arguments.
                void* arguments[] = {&result, &seed};
                EXPECT_EQ(OrxCallProc(own, module, 0, arguments), 0);
                EXPECT_EQ(OrxKillThread(own), 0);
            });
        }
    }
    // After For i = 1 To 3000 the counter stands at 3001.
    EXPECT_EQ(results, std::vector<int32_t>(4, 3001));
}

// A routine that suspends its thread whenever it is called doesn't keep the instance from ending.
static void suspendCaller(orxContext* context) {
    orxThread* caller = nullptr;
    OrxContext(context, ORX_CONTEXT_THREAD, &caller);
    OrxThreadSuspend(caller);
}
TEST_F(Macros, EndWithTheirInstanceWhateverTheyWaitFor) {
    OrxRegisterFunctions(instance, {OrxMethod<&suspendCaller>("Wait")});
    Compile("main", "Sub Main\nWait\nEnd Sub\n");
    EXPECT_EQ(OrxRun(thread, "main", ""), ORX_INTERRUPTED);
    // Resuming comes to Wait again, which suspends again. The thread is still suspended when the
    // fixture ends the instance.
    EXPECT_EQ(OrxResumeThread(thread, ORX_RESUME_CONTINUE), ORX_INTERRUPTED);
}

// Nothing that the macro calls runs twice when the host suspends its thread between statements.
TEST_F(Macros, GoOnAfterTheHostSuspendedThem) {
    Compile("main", "Sub Main\nPrint \"a\";\nPrint \"b\";\nPrint \"c\"\nEnd Sub\n");
    // Returns 0, so the interruption comes from the suspended thread and not from the callback's
    // result.
    auto suspend = [](ORX_ERROR) {
        orxThread* running = nullptr;
        OrxGetCurrentThread(&running);
        OrxThreadSuspend(running);
        return ORX_ERROR{0};
    };
    OrxSetCallBack(instance, suspend, -2);
    shown.clear();
    EXPECT_EQ(OrxRun(thread, "main", ""), ORX_INTERRUPTED);
    EXPECT_EQ(shown, "a");
    // Without this the callback would suspend the resumed thread once more.
    OrxSetCallBack(instance, nullptr, 0);
    EXPECT_EQ(OrxResumeThread(thread, ORX_RESUME_CONTINUE), 0);
    EXPECT_EQ(shown, "abc");
}

// As hosts do that let their windows work every few milliseconds.
TEST_F(Macros, ComeToTheirEndThoughTheHostInterruptsThemAgainAndAgain) {
    Compile("main",
            "Sub Main\nDim i As Long, sum As Long\nFor i = 1 To 3000000\nsum = sum + 1\nNext\nPrint sum\nEnd "
            "Sub\n");
    // The callback can't capture, so it counts in a static variable.
    static int interruptions;
    for (auto [count, mode] :
         {std::pair{2, ORX_RESUME_CONTINUE}, {2, ORX_RESUME_SILENT}, {-9999, ORX_RESUME_SILENT}}) {
        interruptions = 0;
        shown.clear();
        OrxSetCallBack(
            instance, [](ORX_ERROR) { return interruptions++, ORX_INTERRUPTED; }, int16_t(count));
        ORX_ERROR result = OrxRun(thread, "main", "");
        // The limit turns a macro that no longer advances into a failure instead of an endless
        // test.
        for (int i = 0; i < 100000 && result == ORX_INTERRUPTED; i++) {
            // Five pauses are enough to let time pass between interruptions; one at each would
            // slow the test down.
            if (i < 5) std::this_thread::sleep_for(std::chrono::milliseconds(5));  // the host's turn
            result = OrxResumeThread(thread, mode);
        }
        EXPECT_EQ(result, 0) << count << ' ' << mode;
        // A statement lost or run twice at an interruption would change the sum.
        EXPECT_EQ(shown, " 3000000 ");
        EXPECT_GT(interruptions, 2);
    }
}

TEST_F(Macros, GoOnBehindTheirStopStatements) {
    Compile(
        "main",
        "Sub Main\nPrint \"a\";\nStop\nPrint \"b\";\nIf Len(\"c\") Then Stop: Print \"c\";\nStop\nEnd Sub\n");
    // Stop must interrupt without a callback as well as with one that returns its reason. The +
    // makes the lambda a function pointer.
    for (ORX_STATEMENT_CALLBACK callback :
         {ORX_STATEMENT_CALLBACK{}, +[](ORX_ERROR reason) { return reason; }}) {
        OrxSetCallBack(instance, callback, 0);
        shown.clear();
        int stops = 0;
        ORX_ERROR result = OrxRun(thread, "main", "");
        for (; stops < 9 && result == ORX_INTERRUPTED; stops++)
            result = OrxResumeThread(thread, ORX_RESUME_SILENT);
        EXPECT_EQ(result, 0);
        // One for each Stop; the second stands inside an If, and the rest of its line still has to
        // run.
        EXPECT_EQ(stops, 3);
        EXPECT_EQ(shown, "abc");
    }
}

static std::atomic<int> running = 0;
static void begin() {
    running++;
}
TEST_F(Macros, AreAllToldToHaltWhenTheirInstanceEnds) {
    OrxRegisterFunctions(instance, {OrxMethod<&begin>("Ready")});
    Compile("endless", "Sub Main\nReady\nDo\nLoop\nEnd Sub\n");
    ORX_MODULE module = 0;
    ASSERT_EQ(OrxLoad(instance, "endless", &module), 0);
    // Declared outside any inner block, so the threads are joined after OrxTerminate has told them
    // to halt, and before the fixture ends.
    std::vector<std::jthread> workers;
    for (int i = 0; i < 3; i++) {
        workers.emplace_back([&] {
            orxThread* own = nullptr;
            OrxCreateThread(instance, &own);
            EXPECT_EQ(OrxCallProc(own, module, 0, nullptr), ORX_HALTED);
        });
    }
    while (running < 3) std::this_thread::yield();
    // Before this all three must have called Ready, or the instance might end without a running
    // thread. It answers that threads are active, yet each of their calls ends with ORX_HALTED.
    EXPECT_EQ(OrxTerminate(instance), ORX_ACTIVE_THREAD);
}
