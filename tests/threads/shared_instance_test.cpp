/*
 * Uses one instance from several threads in the ways a host may: compiling, loading, running,
 * halting, resuming and asking for information. Macros that loop without end are stopped from
 * outside, and the count of living Counter objects then shows whether a halted run released what
 * it held. The other tests rely on return codes and on checks inside the macros, which raise
 * errors.
 */
#include "threads/shared_instance.h"

// Suspends the run at the first call. When the run is resumed the routine is called again, sees
// that, and returns, so the macro goes on behind the statement.
static void pauseOnce(orxContext* context) {
    uint16_t isResumed = 0;
    OrxGetSuspend(context, &isResumed);
    if (isResumed) return;
    orxThread* thread = nullptr;
    OrxContext(context, ORX_CONTEXT_THREAD, &thread);
    OrxThreadSuspend(thread);
}

TEST_F(SharedInstance, CompilesLoadsAndRunsOnSeveralThreads) {
    // All workers write the same variables at once, so the checks allow for what others do. "Text"
    // is as good as "text", since Mid may just have changed the letter. The shortest everywhere is
    // twice "text 1", which makes 12 characters, and its first "ext" is at 2 whichever thread
    // wrote it.
    folder.Write("shared.orx", R"(
        Global everywhere As String, total
        Type Pair
            name As String
            value As Variant
        End Type
        Dim s As String, v, holder, number As Double, both As Pair, list(3) As String, counter As Counter

        Function Joined(part As String) As String
            Joined = part & "!"
        End Function

        Sub Main
            Dim i As Integer, own As String
            For i = 1 To 20
                s = "text " & i
                everywhere = s & s
                v = everywhere
                Set counter = New Counter
                If counter.Next < 1 Then Error 1003
                Set holder = counter
                number = number / 2 + i
                both.name = s
                both.value = both.name & i
                own = both.value
                list(2) = own
                If list(2) = s Or own < everywhere Then own = list(2) & "."
                Select Case s
                    Case "a" To "z": own = Trim(s)
                End Select
                Print s; v, everywhere
                own = Left(s, 4) & Joined(s) & Mid(everywhere, 2) & UCase(s) & UCase(v)
                Mid(s, 1, 1) = "T"
                If Left(own, 4) <> "text" And Left(own, 4) <> "Text" Then Error 1000
                If Len(everywhere) < 12 Or InStr(everywhere, "ext") <> 2 Then Error 1001
                If StrComp(s, everywhere) = 0 Then Error 1002
            Next
        End Sub
    )");
    ASSERT_EQ(Compile("shared"), 0);
    for (int i = 0; i < workerCount; i++) {
        // Each worker gets a file of its own, as it compiles it again in each round. The macro
        // calls into the shared module and the shared Common.
        folder.Write("own" + std::to_string(i) + ".orx", R"(
            Type Pair
                name As String
                value As Variant
            End Type
            Declare Function Joined BasicLib "shared" (part As String) As String
            Sub Main
                Dim p As Pair, c As New Counter
                p.name = Str(c.Next)
                p.value = Joined(p.name) & Common.Next
            End Sub
        )");
    }
    // The first run loads shared.orb through the Declare, and the second runs it directly, while
    // others do the same.
    RunWorkers([&](orxThread* thread, int number) {
        std::string own = "own" + std::to_string(number);
        EXPECT_EQ(Compile(own), 0);
        EXPECT_EQ(OrxRun(thread, (own + ".orb").c_str(), ""), 0);
        EXPECT_EQ(OrxRun(thread, "shared.orb", ""), 0);
    });
}

// Whoever halts a macro does so from another thread, at any time. The macro's objects go with it.
TEST_F(SharedInstance, HaltsWhatRunsOnOtherThreads) {
    // Left keeps the text at 5 characters, so that the endless loop doesn't use up the memory.
    folder.Write("endless.orx",
                 "Dim s As String, c As Counter\nSub Main\nAgain:\n"
                 "s = s & \"x\"\ns = Left(s, 5)\nSet c = New Counter\nGoto Again\nEnd Sub\n");
    ASSERT_EQ(Compile("endless"), 0);
    std::vector<orxThread*> threads(workerCount);
    // Each worker counts itself out after 100 halted runs, and the halting goes on until the last
    // one has.
    std::atomic<int> running = workerCount;
    {
        // The inner block joins the workers before their threads are killed.
        std::vector<std::jthread> workers;
        for (orxThread*& thread : threads) {
            ASSERT_EQ(OrxCreateThread(instance, &thread), 0);
            workers.emplace_back([&running, thread] {
                for (int i = 0; i < 100; i++) EXPECT_EQ(OrxRun(thread, "endless.orb", ""), ORX_HALTED);
                running--;
            });
        }
        while (running) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            // The result is not checked, because a halt may come between two runs. The next round
            // repeats it.
            for (orxThread* thread : threads) OrxThreadHalt(thread);
        }
    }
    for (orxThread* thread : threads) EXPECT_EQ(OrxKillThread(thread), 0);
    EXPECT_EQ(Counter::living, 1) << "Only the one that the instance shares";
}

// One halt is enough, also for a run that still loads its module or cleans up.
TEST_F(SharedInstance, HaltsWhatIsAboutToRun) {
    // 500 functions make the module big, so that loading it takes a while and a halt can fall into
    // that time.
    std::string text;
    for (int i = 0; i < 500; i++) {
        std::string name = "F" + std::to_string(i);
        text += "Function " + name + "(a As String) As String\n" + name + " = a & \"!\"\nEnd Function\n";
    }
    // Made hands an object from a local variable to its result and on to c. A halt in between must
    // still release it, which the count at the end shows.
    text += R"(
        Dim texts(100) As String
        Function Made() As Counter
            Dim own As Counter
            Set own = New Counter
            Set Made = own
        End Function
        Sub Main
            Dim i, c
Again:
            For i = 0 To 100
                texts(i) = "text"
            Next
            Erase texts
            Set c = Made()
            Goto Again
        End Sub)";
    ASSERT_EQ(Compile("endless", text.c_str()), 0);
    for (int round = 0; round < 200; round++) {
        orxThread* thread = nullptr;
        ASSERT_EQ(OrxCreateThread(instance, &thread), 0);
        std::jthread worker([&] { EXPECT_EQ(OrxRun(thread, "endless.orb", ""), ORX_HALTED); });
        // Waits until the run has begun, since a halt before that has nothing to stop.
        ORX_THREAD_INFO info{};
        while (info.state != ORX_THREAD_RUNNING) OrxGetThreadInfo(thread, &info, sizeof info);
        // The delay grows by 50 microseconds a round, from 0 to 1950, and begins again after 40
        // rounds. The 200 rounds thus try each delay five times.
        std::this_thread::sleep_for(std::chrono::microseconds(round % 40 * 50));
        // There is no second try here: if this halt got lost, the join would wait forever.
        EXPECT_EQ(OrxThreadHalt(thread), 0);
        worker.join();
        EXPECT_EQ(OrxKillThread(thread), 0);
    }
    EXPECT_EQ(Counter::living, 1);
}

// While one thread halts a suspended run, another may let it go on.
TEST_F(SharedInstance, HaltsWhatIsBeingResumed) {
    ASSERT_EQ(OrxRegisterFunctions(instance, {OrxMethod<&pauseOnce>("Pause")}), 0);
    ASSERT_EQ(Compile("pausing", "Sub Main\nAgain:\nPause\nGoto Again\nEnd Sub\n"), 0);
    for (int round = 0; round < 100; round++) {
        orxThread* thread = nullptr;
        ASSERT_EQ(OrxCreateThread(instance, &thread), 0);
        // Pause suspends the run at once, so it comes back here as interrupted, and after each
        // resume it does so again.
        ORX_ERROR result = OrxRun(thread, "pausing.orb", "");
        EXPECT_EQ(result, ORX_INTERRUPTED);
        // Halts at some moment while the loop below keeps resuming: during a run, or between two.
        std::jthread halter([&] { EXPECT_EQ(OrxThreadHalt(thread), 0); });
        while (result == ORX_INTERRUPTED) result = OrxResumeThread(thread, ORX_RESUME_CONTINUE);
        // What a resume returns when the halt came between two of them and has already ended the
        // suspended run.
        constexpr ORX_ERROR nothingToResume = 20;
        EXPECT_TRUE(result == ORX_HALTED || result == nothingToResume) << result;
        halter.join();
        EXPECT_EQ(OrxKillThread(thread), 0);
    }
}

TEST_F(SharedInstance, TellsAboutWhatRunsOnOtherThreads) {
    // Deeper calls itself with 3, 2, 1 and 0, so that up to five calls, with Main, can be listed.
    ASSERT_EQ(Compile("short", R"(
        Function Deeper(n As Integer)
            If n > 0 Then Deeper n - 1
        End Function
        Sub Main
            Deeper 3
        End Sub)"),
              0);
    // Created before the asker starts and killed after it has ended, because it goes through them
    // all the time. The threads that RunWorkers makes stay idle.
    std::vector<orxThread*> threads(workerCount);
    for (orxThread*& thread : threads) ASSERT_EQ(OrxCreateThread(instance, &thread), 0);
    std::atomic<bool> isOver = false;
    std::jthread asker([&] {
        while (!isOver) {
            // Set and taken away in each round, so that running macros meet both states and the
            // change between them.
            OrxSetCallBack(
                instance, [](ORX_ERROR reason) { return reason; }, 1);
            for (orxThread* thread : threads) {
                ORX_THREAD_INFO info{};
                EXPECT_EQ(OrxGetThreadInfo(thread, &info, sizeof info), 0);
                orxCallFrameEnumerator* calls = nullptr;
                ASSERT_EQ(OrxBeginEnumCallFrame(thread, &calls), 0);
                ORX_CALLFRAME_INFO call{};
                // A thread may have no calls at the moment, and then there is nothing to compare.
                // The calls that are listed must be whole, though, down to the module's name.
                while (OrxGetNextCallFrame(calls, &call, sizeof call) == 0)
                    EXPECT_STREQ(call.module, "short");
                OrxEndEnumCallFrame(calls);
            }
            orxModuleEnumerator* modules = nullptr;
            OrxBeginEnumModule(instance, &modules);
            ORX_MODULE_INFO module{};
            while (OrxGetNextModule(modules, &module, sizeof module) == 0) {
                orxProcEnumerator* procedures = nullptr;
                // Without an enumerator there is nothing to end, so the module is skipped.
                if (OrxBeginEnumProc(instance, module.module, &procedures)) continue;
                ORX_PROC_INFO procedure{};
                // The loop only walks through the procedures, to read them while others run.
                while (OrxGetNextProc(procedures, &procedure, sizeof procedure) == 0) {
                }
                OrxEndEnumProc(procedures);
            }
            OrxEndEnumModule(modules);
            OrxSetCallBack(instance, nullptr, 0);
        }
    });
    RunWorkers(
        [&](orxThread*, int number) { EXPECT_EQ(OrxRun(threads[size_t(number)], "short.orb", ""), 0); });
    // The asker loops until it is told, so this has to come before the join.
    isOver = true;
    asker.join();
    for (orxThread* thread : threads) EXPECT_EQ(OrxKillThread(thread), 0);
}
