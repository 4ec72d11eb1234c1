/*
 * Notes the text of each request that reaches the callbacks in a static list, which a test then
 * compares as a whole. The callbacks are plain functions without a pointer to the fixture, so the
 * list, the number of interruptions and the reply are static too, and SetUp sets them anew.
 */
#include <vector>

#include "macros.h"

// What a host's console gets from Print, Input and Emit, and what it can answer.

namespace {

class HostConsole : public Macros {
protected:
    void SetUp() override {
        Macros::SetUp();
        requests.clear();
        interruptions = 0;
        typed = OrxCreateSzDescr(thread, "7,x");
    }
    void TearDown() override {
        OrxFreeDescr(&typed);
        Macros::TearDown();
    }

    static void Note(const ORX_DESCR* text, const std::string& mark = "") {
        requests.push_back(std::string(text->data, text->length) + mark);
    }

    // Interrupts as often as a test wants, and has one reply to all questions.
    static ORX_ERROR Answer(const ORX_DESCR* text, ORX_DESCR* reply) {
        Note(text);
        // The text is noted before this, so an interrupted request is in the list as well. With a
        // count of 2, two calls are interrupted and the third is answered.
        if (interruptions-- > 0) return ORX_INTERRUPTED;
        if (reply) *reply = typed;
        return 0;
    }
    static ORX_ERROR AnswerWithContext(const ORX_DESCR* text, ORX_DESCR*, orxContext* context) {
        uint16_t state = 0;
        OrxGetSuspend(context, &state);
        Note(text, state & 1 ? "(again)" : "");
        return interruptions-- > 0 ? ORX_INTERRUPTED : ORX_ERROR{0};
    }

    using Requests = std::vector<std::string>;
    static inline Requests requests;
    static inline int interruptions;
    static inline ORX_DESCR typed;
};

}  // namespace

TEST_F(HostConsole, GetsEachStatementAsOneRequest) {
    OrxSetUserIOCallBack(instance, Answer);
    std::string statements = R"(
        Print 5; -5
        Print "a", "b";
        Print
        Print "1234"; Tab(2); "5"
        On Error Resume Next
        Print "as far as"; 1 / Val("0"))";
    RunMain(statements);
    // The comma pads "a" with 13 blanks to the next zone. Tab(2) after four characters needs a new
    // line. The last statement fails in its second item, yet the text before it is sent.
    EXPECT_EQ(requests, Requests({" 5 -5 ", "a             b", "", "1234\r\n 5", "as far as"}));

    requests.clear();
    // Now the line end is part of the text, except after a closing semicolon or an error.
    OrxSetInstanceFlags(instance, ORX_INSTANCE_LINE_ENDS);
    RunMain(statements);
    EXPECT_EQ(requests, Requests({" 5 -5 \r\n", "a             b", "\r\n", "1234\r\n 5\r\n", "as far as"}));
}

TEST_F(HostConsole, GetsAnInterruptedRequestAgain) {
    Compile("main", R"(
        Function Two
            Print "called"
            Two = 2
        End Function
        Sub Main
            Dim n As Integer, t As String
            Print "one"; Two()
            Input "Two values? ", n, t
            Print n; t
        End Sub)");
    OrxSetUserIOCallBackEx(instance, AnswerWithContext, 1);
    interruptions = 2;
    EXPECT_EQ(OrxRun(thread, "main", ""), ORX_INTERRUPTED);
    EXPECT_EQ(OrxResumeThread(thread, ORX_RESUME_SILENT), ORX_INTERRUPTED);

    OrxSetUserIOCallBack(instance, Answer);
    EXPECT_EQ(OrxResumeThread(thread, ORX_RESUME_SILENT), 0);
    // Two() prints while the outer Print is still gathering its items, so "called" comes before
    // "one 2 ". The single reply "7,x" fills both n and t.
    EXPECT_EQ(requests, Requests({"called", "called(again)", "called", "one 2 ", "Two values? ", " 7 x"}));
}

TEST_F(HostConsole, GetsEmittedTextsApart) {
    OrxSetEmitCallBack(instance, [](orxContext*, const ORX_DESCR* text, uint16_t flags) {
        Note(text, " " + std::to_string(flags));
    });
    RunMain(R"(
        Emit "plain"; 1
        CrtEmit "screen";
        Emit "zone",)");
    // The padding after a closing comma belongs to the text: "zone" and ten blanks, then the mark.
    EXPECT_EQ(requests, Requests({"plain 1  0", "screen 5", "zone           2"}));
}
