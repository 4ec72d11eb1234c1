#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <thread>
#include <vector>

#include "core/orx_class.h"
#include "temporary_folder.h"

// Several threads of the operating system that use one instance. The thread sanitizer watches this program
// too.

namespace {

class Counter : public OrxObject {
public:
    static constexpr const char* className = "Counter";
    int32_t Next() { return ++count; }
    Counter* Itself() {
        AddReference();
        return this;
    }

private:
    std::atomic<int32_t> count{0};
};

class SharedInstance : public testing::Test {
protected:
    static constexpr int workerCount = 4;
    static constexpr std::chrono::seconds duration{3};

    void SetUp() override {
        ASSERT_EQ(OrxInitiate(&instance, 0), 0);
        OrxSetUserIOCallBackEx(
            instance, [](const ORX_DESCR*, ORX_DESCR*, orxContext*) { return ORX_ERROR{0}; }, 1);
        OrxRegisterObjects<Counter>(instance, ORX_CLASS_CREATABLE);
        ASSERT_EQ(OrxRegisterMembers<Counter>(instance, {OrxMethod<&Counter::Next>("Next"),
                                                         OrxPropertyGet<&Counter::Itself>("Itself")}),
                  0);
        ASSERT_EQ(OrxShareObject(instance, "Common", new Counter), 0);
    }
    void TearDown() override { EXPECT_EQ(OrxTerminate(instance), 0); }

    int16_t Compile(const std::string& name) {
        return OrxCompile(instance, (name + ".orx").c_str(), (name + ".orb").c_str(), nullptr, nullptr,
                          nullptr, nullptr);
    }

    // Each worker has a thread of its own and does its work again and again until the time is over.
    template <typename Work>
    void RunWorkers(Work&& work) {
        auto end = std::chrono::steady_clock::now() + duration;
        std::vector<std::jthread> workers;
        for (int number = 0; number < workerCount; number++) {
            workers.emplace_back([&, number] {
                orxThread* thread = nullptr;
                EXPECT_EQ(OrxCreateThread(instance, &thread), 0);
                while (std::chrono::steady_clock::now() < end && !HasFailure()) work(thread, number);
                EXPECT_EQ(OrxKillThread(thread), 0);
            });
        }
    }

    TemporaryFolder folder;
    orxInstance* instance = nullptr;
};

}  // namespace

TEST_F(SharedInstance, CompilesLoadsAndRunsOnSeveralThreads) {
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
    RunWorkers([&](orxThread* thread, int number) {
        std::string own = "own" + std::to_string(number);
        EXPECT_EQ(Compile(own), 0);
        EXPECT_EQ(OrxRun(thread, (own + ".orb").c_str(), ""), 0);
        EXPECT_EQ(OrxRun(thread, "shared.orb", ""), 0);
    });
}

// Whoever halts a macro does so from another thread.
TEST_F(SharedInstance, HaltsWhatRunsOnOtherThreads) {
    folder.Write("endless.orx",
                 "Dim s As String\nSub Main\nAgain:\ns = s & \"x\"\ns = Left(s, 5)\nGoto Again\nEnd Sub\n");
    ASSERT_EQ(Compile("endless"), 0);
    std::vector<orxThread*> threads(workerCount);
    std::atomic<int> running = workerCount;
    {
        std::vector<std::jthread> workers;
        for (orxThread*& thread : threads) {
            ASSERT_EQ(OrxCreateThread(instance, &thread), 0);
            workers.emplace_back([&running, thread] {
                EXPECT_EQ(OrxRun(thread, "endless.orb", ""), ORX_HALTED);
                running--;
            });
        }
        while (running)
            for (orxThread* thread : threads) OrxThreadHalt(thread);
    }
    for (orxThread* thread : threads) EXPECT_EQ(OrxKillThread(thread), 0);
}
