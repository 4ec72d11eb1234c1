/*
 * Runs P-code Print statements and collects what the output callback is handed. `shown` is static
 * because the callbacks capture nothing, and a test clears it before it sets one.
 */
#include <gtest/gtest.h>

#include <string>

#include "interp/machine.h"

static std::string shown;

static constexpr const char* printFive = R"(
    ENTER 0 0 0 4
    STATEMENT 0
    PUSH_CONTEXT
    BUILTIN 179     ; the start of Print
    PUSHI_3
    PUSHI_5
    PUSH_CONTEXT
    BUILTIN 161
    PUSH_CONTEXT
    BUILTIN 151
    STATEMENT 1
    LEAVE 0
)";

// The callback first answers ORX_INTERRUPTED, which suspends the run. On resuming it gets the same
// text with bit 0 of the state set, and its 0 lets the run finish.
TEST(Console, AnInterruptedPrintComesAgain) {
    Machine machine;
    uint16_t print = machine.Add(printFive);
    shown.clear();
    OrxSetUserIOCallBackEx(
        machine.instance,
        [](const ORX_DESCR* text, ORX_DESCR*, orxContext* context) {
            uint16_t state = 0;
            OrxGetSuspend(context, &state);
            shown += std::string(text->data, text->length) + (state & 1 ? "again" : "first");
            return state & 1 ? ORX_ERROR{0} : ORX_INTERRUPTED;
        },
        1);
    EXPECT_EQ(machine.Run(print), ORX_INTERRUPTED);
    EXPECT_EQ(OrxResumeThread(machine.thread, ORX_RESUME_SILENT), 0);
    EXPECT_EQ(shown, " 5 first 5 again");

    // A halt shows nothing once more.
    EXPECT_EQ(machine.Run(print), ORX_INTERRUPTED);
    EXPECT_EQ(OrxThreadHalt(machine.thread), 0);
    EXPECT_EQ(shown, " 5 first 5 again 5 first");
}

// Error 6 strikes before the Print is ended. ON_ERROR 32766 lets the run go on, the 5 collected so
// far is still shown, and the callback's ORX_INTERRUPTED leaves the result at 0.
TEST(Console, AStatementThatFailsShowsWhatItHas) {
    Machine machine;
    uint16_t print = machine.Add(R"(
        ENTER 0 0 0 4
        STATEMENT 0
        ON_ERROR 32766
        STATEMENT 1
        PUSH_CONTEXT
        BUILTIN 179
        PUSHI_2
        PUSHI_5
        PUSH_CONTEXT
        BUILTIN 161
        PUSHI_6
        ERROR
        STATEMENT 2
        LEAVE 0
    )");
    shown.clear();
    OrxSetUserIOCallBack(machine.instance, [](const ORX_DESCR* text, ORX_DESCR*) {
        shown.append(text->data, text->length);
        return ORX_INTERRUPTED;  // too late for that
    });
    EXPECT_EQ(machine.Run(print), 0);
    EXPECT_EQ(shown, " 5 ");
}
