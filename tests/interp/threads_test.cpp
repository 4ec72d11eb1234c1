/*
 * Uses a thread from the host's side, first without a macro, then with callbacks while one runs.
 * The first test stores values and reads them back, then kills the thread and expects its handle
 * to be refused. The second one halts the thread from inside a statement callback and checks what
 * the state callback was told.
 */
#include <gtest/gtest.h>

#include "interp/machine.h"

// What a thread keeps for its host, and what it tells the host.

TEST(Threads, KeepValuesForTheHost) {
    Machine machine;
    orxThread* thread = nullptr;
    // Two longs make 0 and 1 the valid indexes, so storing at 2 must fail.
    ASSERT_EQ(OrxCreateThreadEx(machine.instance, &thread, 2), 0);
    ORX_LONG value = 0;
    EXPECT_EQ(OrxSetThreadLong(thread, 1, 5), 0);
    EXPECT_EQ(OrxGetThreadLong(thread, 1, &value), 0);
    EXPECT_EQ(value, 5);
    EXPECT_NE(OrxSetThreadLong(thread, 2, 5), 0);
    EXPECT_EQ(OrxSetClientThreadData(thread, 6), 0);
    EXPECT_EQ(OrxGetThreadLong(thread, -3, &value), 0);
    EXPECT_EQ(value, 6);
    EXPECT_EQ(OrxGetThreadLong(thread, -1, &value), 0);
    EXPECT_EQ(value, reinterpret_cast<ORX_LONG>(machine.instance));

    ORX_WINDOW window = 0;
    EXPECT_EQ(OrxSetHwndParent(thread, 77), 0);
    EXPECT_EQ(OrxGetHwndParent(thread, &window), 0);
    EXPECT_EQ(window, 77u);

    char text[8] = "xxxxxxx";
    EXPECT_EQ(OrxSetCommandLine(thread, "abcdef"), 0);
    // The size counts the terminator: 4 leaves room for abc, and 0 leaves the buffer as it was.
    EXPECT_EQ(OrxGetCommandLine(thread, text, 0), 0);
    EXPECT_STREQ(text, "xxxxxxx");
    EXPECT_EQ(OrxGetCommandLine(thread, text, 4), 0);
    EXPECT_STREQ(text, "abc");
    EXPECT_EQ(OrxGetCommandLine(thread, text, sizeof text), 0);
    EXPECT_STREQ(text, "abcdef");

    void* memory = OrxThreadAllocMem(thread, 100);
    EXPECT_GE(OrxMemSize(memory), 100u);
    EXPECT_EQ(OrxFreeMem(memory), 0);
    EXPECT_EQ(OrxKillThread(thread), 0);
    // A killed thread, null and the address of something else must all be refused with the same
    // error.
    for (orxThread* wrong :
         {thread, static_cast<orxThread*>(nullptr), reinterpret_cast<orxThread*>(&machine)}) {
        EXPECT_EQ(OrxThreadHalt(wrong), -1020);
        EXPECT_EQ(OrxThreadError(wrong, 5), -1020);
        EXPECT_EQ(OrxRun(wrong, "main", ""), -1020);
    }
}

TEST(Threads, TellWhatHappensToThem) {
    Machine machine;
    // Static since tell has to be a plain function pointer and can't capture; cleared because it
    // outlives a repeated run.
    static std::string told;
    told.clear();
    auto tell = [](int16_t kind, orxContext* context, void* data) -> int16_t {
        ORX_ERROR code = 0;
        OrxContext(context, ORX_CONTEXT_GETERROR, &code);
        told += std::to_string(kind) + ":" + std::to_string(code) + static_cast<const char*>(data);
        return 0;
    };
    // Starts at 5, so that the 0 below shows that the call wrote it.
    ORX_ERROR stored = 5;
    char mark[] = " ";
    ASSERT_EQ(OrxSetThreadStateCallBack(machine.thread, tell, mark, &stored), 0);
    EXPECT_EQ(stored, 0);
    ORX_THREADSTATE_CALLBACK callback = nullptr;
    void* data = nullptr;
    EXPECT_EQ(OrxGetThreadStateCallBack(machine.thread, &callback, &data), 0);
    EXPECT_EQ(data, mark);

    // The statement callback takes the context, which it can only read.
    auto ask = [](ORX_ERROR reason, orxContext* context) -> ORX_ERROR {
        ORX_ERROR code = 6;
        EXPECT_EQ(OrxContext(context, ORX_CONTEXT_SETERROR, &code), -2540);
        orxThread* thread = nullptr;
        EXPECT_EQ(OrxContext(context, ORX_CONTEXT_THREAD, &thread), 0);
        // Halting here ends the Sub with ORX_HALTED, and tell is called once, with kind 3, error
        // -1005 and the blank from mark.
        EXPECT_EQ(OrxThreadHalt(thread), 0);
        return reason;
    };
    ASSERT_EQ(OrxSetCallBackEx(machine.instance, ask, 1, 1), 0);
    EXPECT_EQ(machine.Run(machine.Add("ENTER 0 4 0 4\n STATEMENT 1\n STATEMENT 2\n LEAVE 0")), ORX_HALTED);
    EXPECT_EQ(told, "3:-1005 ");
}
