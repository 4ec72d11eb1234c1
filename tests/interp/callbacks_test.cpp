#include <gtest/gtest.h>

#include "interp/machine.h"

// What the host's callbacks see of a run, and what their answers do to it.

static std::vector<std::pair<int, int>> calls;  // the reason and the line
static std::function<ORX_ERROR(ORX_ERROR reason)> answer;

class Callbacks : public testing::Test {
protected:
    Callbacks() {
        calls.clear();
        answer = [](ORX_ERROR) { return ORX_ERROR{0}; };
        sub = machine.Add(R"(
            ENTER 0 4 0 4
            STATEMENT 1
            STATEMENT 2
            STATEMENT 3
            STATEMENT 4
            LEAVE 0
        )");
    }
    void Install(int16_t count) {
        auto callback = [](ORX_ERROR reason) {
            // The current thread is asked for, not the machine's, since a callback may itself run
            // another thread of the instance.
            orxThread* thread;
            ORX_THREAD_INFO info;
            OrxGetCurrentThread(&thread);
            OrxGetThreadInfo(thread, &info, sizeof info);
            calls.push_back({reason, info.line});
            return answer(reason);
        };
        EXPECT_EQ(OrxSetCallBack(machine.instance, callback, count), 0);
    }
    uint16_t State() {
        ORX_THREAD_INFO info;
        OrxGetThreadInfo(machine.thread, &info, sizeof info);
        return info.state;
    }

    Machine machine;
    uint16_t sub;
};

using Calls = std::vector<std::pair<int, int>>;

TEST_F(Callbacks, ComeEveryFewStatementsAcrossRuns) {
    Install(-3);
    EXPECT_EQ(machine.Run(sub), 0);
    EXPECT_EQ(machine.Run(sub), 0);
    EXPECT_EQ(calls, (Calls{{0, 103}, {0, 102}}));
}

TEST_F(Callbacks, InterruptTheRunBetweenStatements) {
    Install(-3);
    answer = [](ORX_ERROR) { return ORX_INTERRUPTED; };
    EXPECT_EQ(machine.Run(sub), ORX_INTERRUPTED);
    EXPECT_EQ(State(), ORX_THREAD_SUSPENDED);
    EXPECT_EQ(OrxResumeThread(machine.thread, ORX_RESUME_SILENT), 0);
    EXPECT_EQ(calls, (Calls{{0, 103}}));
    EXPECT_EQ(State(), ORX_THREAD_IDLE);
}

// Without a callback STOP ends Run with ORX_INTERRUPTED; resuming with CONTINUE gives the same
// again, while SILENT goes on. With a callback the answer decides: 0 carries on, even past an
// untrapped error, and handing the reason back fails the run with -1003. A count of 0 leaves out
// the calls for statements.
TEST_F(Callbacks, HearOfStopAndOfUntrappedErrors) {
    uint16_t stopping = machine.Add("ENTER 0 4 0 4\n STATEMENT 1\n STOP\n STATEMENT 2\n LEAVE 0");
    EXPECT_EQ(machine.Run(stopping), ORX_INTERRUPTED);
    EXPECT_EQ(State(), ORX_THREAD_STOPPED);
    EXPECT_EQ(OrxResumeThread(machine.thread, ORX_RESUME_CONTINUE), ORX_INTERRUPTED);
    EXPECT_EQ(OrxResumeThread(machine.thread, ORX_RESUME_SILENT), 0);

    Install(0);
    EXPECT_EQ(machine.Run(stopping), 0);
    uint16_t failing = machine.Add("ENTER 0 4 0 4\n STATEMENT 1\n PUSHI_9\n ERROR\n STATEMENT 2\n LEAVE 0");
    EXPECT_EQ(machine.Run(failing), 0);
    EXPECT_EQ(calls, (Calls{{ORX_INTERRUPTED, 101}, {9, 101}}));
    answer = [](ORX_ERROR reason) { return reason; };
    EXPECT_EQ(machine.Run(failing), -1003);
}

TEST_F(Callbacks, CanHaltAndNotKillTheRunningThread) {
    Install(1);
    answer = [this](ORX_ERROR) { return OrxThreadHalt(machine.thread); };
    EXPECT_EQ(machine.Run(sub), ORX_HALTED);
    EXPECT_EQ(State(), ORX_THREAD_IDLE);
    answer = [](ORX_ERROR) { return ORX_ERROR{0}; };
    EXPECT_EQ(machine.Run(sub), 0);

    // The kill is refused while the thread runs, yet the run ends as halted although the callback
    // answers 0.
    answer = [this](ORX_ERROR) {
        EXPECT_EQ(OrxKillThread(machine.thread), ORX_ACTIVE_THREAD);
        return ORX_ERROR{0};
    };
    EXPECT_EQ(machine.Run(sub), ORX_HALTED);
    EXPECT_EQ(OrxKillThread(machine.thread), 0);
    EXPECT_EQ(OrxKillThread(machine.thread), -1020);
}

TEST_F(Callbacks, CanMoveTheRunToAnotherStatement) {
    Install(1);
    // From line 2 back to line 1, once.
    static uint16_t first;
    answer = [this](ORX_ERROR) {
        orxContext* context;
        OrxGetThreadContext(machine.thread, &context);
        if (calls.size() == 1) OrxContext(context, ORX_CONTEXT_GETSTATEMENT, &first);
        if (calls.size() == 2) OrxContext(context, ORX_CONTEXT_SETSTATEMENT, &first);
        return ORX_ERROR{0};
    };
    EXPECT_EQ(machine.Run(sub), 0);
    EXPECT_EQ(calls, (Calls{{0, 101}, {0, 102}, {0, 101}, {0, 102}, {0, 103}, {0, 104}}));
}

TEST_F(Callbacks, CanRunOtherThreadsInTheMiddleOfALoop) {
    machine.locals = {Machine::Local(ORX_DATATYPE_INTEGER, 4)};
    // Adds the numbers from 1 to 4.
    uint16_t sum = machine.Add(R"(
        ENTER 0 20 0 4
        STATEMENT 1
        PUSHA_LOC 0
        PUSHA_LOC 4
        PUSHI_1
        PUSHI_4
        PUSHI_1
        FOR_ENTER_I 8 10 253 end
    body:
        STATEMENT 2
        PUSH_LOC2 -52
        PUSH_LOC2 4
        ADD_I
        STORE_LOC2 -52
        STATEMENT 3
        FOR_NEXT_I 0 8 10 253 body
    end:
        STATEMENT 4
        LEAVE 0
    )",
                               {}, ORX_DATATYPE_INTEGER);
    Install(-5);
    int16_t inner = 0;
    bool asked = false;
    answer = [&](ORX_ERROR) {
        // The inner run has ten statements and so calls back too; the flag keeps it from starting
        // further threads.
        if (std::exchange(asked, true)) return ORX_ERROR{0};
        orxThread* other;
        EXPECT_EQ(OrxCreateThread(machine.instance, &other), 0);
        void* result[] = {&inner};
        EXPECT_EQ(OrxCallProc(other, Machine::handle, sum, result), 0);
        EXPECT_EQ(OrxKillThread(other), 0);
        return ORX_ERROR{0};
    };
    // An Integer result fills two bytes: the low half becomes 1 + 2 + 3 + 4 = 10, and the 0x7777
    // above it has to stay.
    int32_t host = 0x7777aaaa;
    EXPECT_EQ(machine.Run(sum, &host), 0);
    EXPECT_EQ(host, 0x7777000a);
    EXPECT_EQ(inner, 10);
}

// A halt releases A and then B, which refuses with 5. That ends the halt with 5 and leaves B on
// the thread, so the next halt calls B alone: AB, then ABB.
TEST(Suspension, ReleasesTheOldestDataFirstAndKeepsWhatIsRefused) {
    Machine machine;
    static std::string released;
    static ORX_ERROR refusal;
    released = "";
    refusal = 5;
    machine.thread->PushSuspendData(nullptr, [](orxContext*, void*) {
        released += 'A';
        return ORX_ERROR{0};
    });
    machine.thread->PushSuspendData(nullptr, [](orxContext*, void*) {
        released += 'B';
        return std::exchange(refusal, ORX_ERROR{0});
    });
    uint16_t stopping = machine.Add("ENTER 0 4 0 4\n STATEMENT 1\n STOP\n LEAVE 0");
    EXPECT_EQ(machine.Run(stopping), ORX_INTERRUPTED);
    EXPECT_EQ(OrxThreadHalt(machine.thread), 5);
    EXPECT_EQ(released, "AB");
    EXPECT_EQ(OrxThreadHalt(machine.thread), 0);
    EXPECT_EQ(released, "ABB");
    orxContext* context;
    void* data = &machine;
    OrxGetThreadContext(machine.thread, &context);
    EXPECT_EQ(OrxPopSuspendData(context, &data), -2542);
    EXPECT_EQ(data, &machine);
}

TEST_F(Callbacks, StopAtBreakpoints) {
    auto set = [&](int16_t number, uint16_t line, uint16_t flags = 0) {
        ORX_BREAKPOINT place{Machine::handle, line, 77};
        return OrxSetBreakPoint(machine.instance, number, &place, sizeof place, flags);
    };
    auto get = [&](int16_t number) {
        ORX_BREAKPOINT place{};
        ORX_ERROR error = OrxGetBreakPoint(machine.instance, number, &place, sizeof place);
        return error ? error : ORX_ERROR(place.line);
    };
    uint16_t gap = machine.Add("ENTER 0 4 0 4\n STATEMENT 1\n STATEMENT 4\n STATEMENT 5\n LEAVE 0");
    machine.module.procedures[sub].lastLine = 104;
    machine.module.procedures[gap].firstLine = 200;
    machine.module.procedures[gap].lastLine = 205;

    EXPECT_EQ(set(100, 101), -1101);
    EXPECT_EQ(set(0, 150), -1102);
    EXPECT_EQ(set(0, 202), -1102);
    // Flag 2 moves the breakpoint on to the next line with a statement, here from 202 to 204,
    // where flag 0 gives -1102.
    EXPECT_EQ(set(5, 202, 2), 0);
    EXPECT_EQ(get(5), 204);
    EXPECT_EQ(get(4), -1103);
    EXPECT_EQ(get(6), -1101);

    // Two numbers on one line: the breakpoint stays until both are gone.
    EXPECT_EQ(set(1, 204), 0);
    // Flag 1 removes. With 5 gone, 1 is the highest number in use, so asking for 5 now gives -1101
    // and not the -1103 that 4 gave below it.
    EXPECT_EQ(set(5, 0, 1), 0);
    EXPECT_EQ(get(5), -1101);
    EXPECT_EQ(machine.Run(gap), ORX_AT_BREAKPOINT);
    EXPECT_EQ(State(), ORX_THREAD_STOPPED);
    EXPECT_EQ(OrxResumeThread(machine.thread, ORX_RESUME_CONTINUE), ORX_AT_BREAKPOINT);
    EXPECT_EQ(OrxResumeThread(machine.thread, ORX_RESUME_SILENT), 0);
    Install(0);
    EXPECT_EQ(machine.Run(gap), 0);
    EXPECT_EQ(calls, (Calls{{ORX_AT_BREAKPOINT, 204}}));
    EXPECT_EQ(set(1, 0, 1), 0);
    EXPECT_EQ(machine.Run(gap), 0);
    EXPECT_EQ(calls.size(), 1u);
}

// The short form, which no compiler writes, has no line; what follows stands at an odd offset.
TEST_F(Callbacks, ComeAtBreakpointsInTheCode) {
    uint16_t marked = machine.Add(R"(
        ENTER 0 4 0 4
        STATEMENT 1
        PUSHI_7
        STORE_LOC2 -52
        BREAKPT_B 9
        PUSH_LOC2 -52
        PUSHI_1
        ADD_I
        STORE_LOC2 -52
        BREAKPT 3
        LEAVE 0
    )",
                                  {}, ORX_DATATYPE_INTEGER);
    Install(-100);
    int16_t result = 0;
    EXPECT_EQ(machine.Run(marked, &result), 0);
    EXPECT_EQ(result, 8);
    EXPECT_EQ(calls, (Calls{{ORX_AT_BREAKPOINT, 100}, {-1100, 103}}));
}
