/*
 * Checks how macros trap errors, how errors reach the host and which code the interpreter refuses
 * to run. Most tests write a Sub with lines such as "do 3", which the fixture turns into calls
 * that append a digit to a number passed by reference. Trace runs the Sub and returns that number,
 * so 1234 proves both which statements ran and in what order; a 9 marks code that must be skipped.
 * Later tests run damaged or mismatched code instead and expect a refusal.
 */
#include <gtest/gtest.h>

#include "interp/machine.h"

// A Sub appends digits to its Long parameter: what ran, in order.
static const char* const appendDigit = R"(
    ENTER 0 4 8 4
    STATEMENT 1
    PUSH_PARAM4 -52
    PUSHI4 10
    MUL_L
    PUSH_PARAM4 -56
    ADD_L
    PUSH_ADDR -52
    STORE4
    STATEMENT 2
    LEAVE 0
)";

class Errors : public testing::Test {
protected:
    // This must be the first procedure of the module, because the text that replaces "do N" calls
    // it by index 0. It computes trace * 10 + digit, so a trace of 12 becomes 123 after "do 3".
    Errors() { machine.Add(appendDigit, {ORX_DATATYPE_LONG, ORX_DATATYPE_LONG}); }

    // Replaces "do N" by the call that appends N to the trace, which is the only parameter.
    uint16_t Add(std::string source) {
        // Exactly four characters are replaced, so N has to be a single digit. The digit is pushed
        // before the address of the trace, which puts it at -56 and the trace at -52 in the called
        // procedure.
        for (size_t at; (at = source.find("do ")) != std::string::npos;)
            source.replace(at, 4,
                           "PUSHI4 " + source.substr(at + 3, 1) + "\n GENREF4 0\n PUSH_ADDR -52\n CALL 0");
        return machine.Add(source, {ORX_DATATYPE_LONG});
    }
    int32_t Trace(uint16_t procedure, ORX_ERROR expected = 0) {
        // The macro writes through this address, and the variable is gone when Trace returns. A
        // run that stopped here can therefore be halted but must not be resumed; a test that
        // resumes has to own its trace.
        int32_t trace = 0;
        EXPECT_EQ(machine.Run(procedure, nullptr, {&trace}), expected);
        return trace;
    }

    Machine machine;
};

// The error breaks off the whole of statement 3, so its "do 9" is skipped and the run continues at
// statement 4.
TEST_F(Errors, ResumeNextGoesOnBehindTheStatement) {
    uint16_t sub = Add(R"(
        ENTER 0 8 4 4
        STATEMENT 1
        ON_ERROR 32766
        STATEMENT 2
        do 1
        STATEMENT 3
        PUSHI_0
        ERROR
        do 9
        STATEMENT 4
        do 2
        STATEMENT 5
        LEAVE 0
    )");
    EXPECT_EQ(Trace(sub), 12);
}

// The inner procedure handles error 5 and clears it while the outer handler is still at work on
// error 7. The outer RESUME_NEXT must still lead to statement 4 of its own procedure, which
// appends the 5.
TEST_F(Errors, HandlersResumeWhereTheirOwnProcedureFailed) {
    // Its handler calls a procedure that traps and resumes an error of its own.
    uint16_t inner = Add(R"(
        ENTER 0 8 4 4
        STATEMENT 1
        ON_ERROR handler
        STATEMENT 2
        PUSHI_5
        ERROR
        STATEMENT 3
        do 4
        STATEMENT 4
        CLEAR_ERROR
        JUMP exit
    handler:
        STATEMENT 5
        do 3
        STATEMENT 6
        RESUME_NEXT
    exit:
        STATEMENT 7
        LEAVE 0
    )");
    std::string callInner = "PUSH_ADDR -52\n CALL " + std::to_string(inner);
    uint16_t outer = Add(R"(
        ENTER 0 8 4 4
        STATEMENT 1
        ON_ERROR handler
        STATEMENT 2
        do 1
        STATEMENT 3
        PUSHI_7
        ERROR
        STATEMENT 4
        do 5
        STATEMENT 5
        CLEAR_ERROR
        JUMP exit
    handler:
        STATEMENT 6
        do 2
        STATEMENT 7
        )" + callInner + R"(
        STATEMENT 8
        RESUME_NEXT
    exit:
        STATEMENT 9
        LEAVE 0
    )");
    EXPECT_EQ(Trace(outer), 12345);
}

// The division fails in a procedure without a handler, so the caller's handler gets the error. For
// the caller, the failing statement is the one with the call: the 9 behind it is skipped and
// statement 4 comes next.
TEST_F(Errors, CallersTrapWhatTheProcedureLeaves) {
    uint16_t failing = Add(R"(
        ENTER 0 8 4 4
        STATEMENT 1
        do 2
        STATEMENT 2
        PUSHI_1
        PUSHI_0
        DIV_I
        POP
        STATEMENT 3
        LEAVE 0
    )");
    std::string call = "PUSH_ADDR -52\n CALL " + std::to_string(failing);
    std::string source = R"(
        ENTER 0 8 4 4
        STATEMENT 1
        ON_ERROR handler
        STATEMENT 2
        do 1
        STATEMENT 3
        )" + call + R"(
        do 9
        STATEMENT 4
        do 4
        STATEMENT 5
        JUMP exit
    handler:
        STATEMENT 6
        do 3
        STATEMENT 7
        RESUME_NEXT
    exit:
        STATEMENT 8
        LEAVE 0
    )";
    EXPECT_EQ(Trace(Add(source)), 1234);

    // An error inside the running handler goes to the host.
    source.replace(source.find("RESUME_NEXT"), 11, "PUSHI_6\n ERROR");
    EXPECT_EQ(Trace(Add(source), -1003), 123);
    EXPECT_EQ(machine.Error().error, 6);
    EXPECT_EQ(machine.Error().line, 107);
}

TEST_F(Errors, StopTheThreadUntilItIsHaltedOrResumed) {
    uint16_t sub = Add(R"(
        ENTER 0 8 4 4
        STATEMENT 1
        PUSHI_1
        PUSHI_0
        DIV_I
        POP
        STATEMENT 2
        do 7
        STATEMENT 3
        LEAVE 0
    )");
    EXPECT_EQ(Trace(sub, -1003), 0);
    ORX_ERROR_INFO error = machine.Error();
    EXPECT_EQ(error.error, 11);
    EXPECT_EQ(error.line, 101);
    EXPECT_STREQ(error.text, "Division by zero");
    // A stopped thread refuses another run with -1022 until it is halted, and halting also
    // discards the error information. In the second run an unknown way to resume gives 5 and
    // leaves the thread stopped, continuing repeats the division and fails again, and only the
    // next statement gets as far as the 7.
    int32_t trace = 0;
    EXPECT_EQ(machine.Run(sub, nullptr, {&trace}), -1022);
    EXPECT_EQ(OrxThreadHalt(machine.thread), 0);
    EXPECT_EQ(OrxGetErrorInfo(machine.thread, &error, sizeof error), -1028);
    EXPECT_EQ(OrxResumeThread(machine.thread, 1), 20);

    EXPECT_EQ(machine.Run(sub, nullptr, {&trace}), -1003);
    EXPECT_EQ(OrxResumeThread(machine.thread, 0), 5);
    EXPECT_EQ(OrxResumeThread(machine.thread, ORX_RESUME_CONTINUE), -1003);
    EXPECT_EQ(OrxResumeThread(machine.thread, ORX_RESUME_NEXT_STATEMENT), 0);
    EXPECT_EQ(trace, 7);
}

TEST_F(Errors, EndlessRecursionRaisesAnErrorThatCanBeTrapped) {
    // The next procedure gets this number as its index, so it has to be read before Add for the
    // code to call itself.
    std::string self = std::to_string(machine.module.procedures.size());
    uint16_t endless =
        Add("ENTER 0 4 4 4\n STATEMENT 1\n PUSH_ADDR -52\n CALL " + self + "\n STATEMENT 2\n LEAVE 0");
    uint16_t sub = Add(R"(
        ENTER 0 8 4 4
        STATEMENT 1
        ON_ERROR 32766
        STATEMENT 2
        PUSH_ADDR -52
        CALL )" + std::to_string(endless) +
                       R"(
        STATEMENT 3
        do 1
        STATEMENT 4
        LEAVE 0
    )");
    EXPECT_EQ(Trace(sub), 1);
    EXPECT_EQ(Trace(endless, -1003), 0);
    EXPECT_EQ(machine.Error().error, 28);
    EXPECT_EQ(machine.Error().line, 101);
    EXPECT_EQ(OrxThreadHalt(machine.thread), 0);
    // Running the first Sub again shows that halting gave back the stack that the recursion had
    // used up.
    EXPECT_EQ(Trace(sub), 1);
}

// There the offset of the handler looks like one of the ways to go on without a handler.
TEST_F(Errors, HandlersCanStandAtTheEndOfLongProcedures) {
    std::string filling;
    // The code in front of the filling takes 30 bytes: 10 for ENTER, 4 for each of the two
    // STATEMENTs, ON_ERROR and LEAVE, and 2 each for PUSHI_5 and ERROR. With two bytes per NOP the
    // handler lands at 0x7ffa, then at 0x7ffc and 0x7ffe; the last equals the 32766 used
    // elsewhere.
    for (int offset = 30; offset < 0x7ffa; offset += 2) filling += "NOP\n";
    for (int offset = 0x7ffa; offset <= 0x7ffe; offset += 2, filling += "NOP\n") {
        uint16_t sub = Add(R"(
            ENTER 0 8 4 4
            STATEMENT 1
            ON_ERROR handler
            STATEMENT 2
            PUSHI_5
            ERROR
            LEAVE 0
            )" + filling + R"(
        handler:
            STATEMENT 3
            do 1
            STATEMENT 4
            LEAVE 0
        )");
        EXPECT_EQ(Trace(sub), 1) << offset;
    }
}

// It has no number that a macro could trap, but the host can let the macro go on.
TEST_F(Errors, FailedAssertionsConcernTheHostAlone) {
    uint16_t sub = Add(R"(
        ENTER 0 8 4 4
        STATEMENT 1
        ON_ERROR 32766
        STATEMENT 2
        PUSHI2 -1
        ASSERT
        do 1
        STATEMENT 3
        PUSHI_0
        ASSERT
        do 9
        STATEMENT 4
        do 2
        STATEMENT 5
        LEAVE 0
    )");
    EXPECT_EQ(Trace(sub, -1098), 1);
    EXPECT_EQ(OrxThreadHalt(machine.thread), 0);
    // With a callback that answers 0 the macro goes on at the next statement, not behind ASSERT,
    // so the trace is 12 without a 9.
    OrxSetCallBack(
        machine.instance, [](ORX_ERROR) { return ORX_ERROR{0}; }, 0);
    EXPECT_EQ(Trace(sub), 12);
}

TEST_F(Errors, HaltTheRunAtOpcodeZero) {
    constexpr const char* begin = "ENTER 0 4 0 4\n STATEMENT 1\n ";
    // The last code would take two numbers for an array, but nothing behind HALT is reached, so it
    // does not turn the result into a refusal.
    for (const std::string& code : {begin + std::string("HALT"), std::string("0\n 0"),
                                    begin + std::string("HALT\n PUSHI_0\n PUSHI_0\n ARRAY_INDEX")}) {
        EXPECT_EQ(machine.Run(machine.Add(code)), -1004) << code;
        EXPECT_EQ(OrxThreadHalt(machine.thread), 0);
    }
}

TEST_F(Errors, RefuseCodeThatNoCompilerWrote) {
    // Each code breaks one rule. JUMP 3 lands inside ENTER, which takes up the first 10 bytes, and
    // ENTER 9 asks for nine descriptors of 8 bytes in 4 bytes of locals. No halt is needed between
    // these runs, as refused code does not leave the thread stopped.
    for (const char* code : {
             "ENTER 0 4 0 4\n STATEMENT 1\n JUMP 3",             // into an instruction
             "ENTER 0 4 0 4\n STATEMENT 1\n JUMP 30000",         // behind the code
             "ENTER 0 4 0 4\n STATEMENT 1\n PUSH_LOC4 8\n POP",  // behind the locals
             "ENTER 0 4 0 4\n STATEMENT 1\n PUSH_PARAM4 -64\n POP",
             "ENTER 0 4 0 4\n STATEMENT 1\n ADD_L\n",  // an empty stack
             "ENTER 0 4 0 4\n STATEMENT 1\n CALL 99", "ENTER 0 4 0 4\n STATEMENT 1\n CONST_STRING 0 8",
             "ENTER 9 4 0 4\n STATEMENT 1\n LEAVE 0",
             "ENTER 0 4 0 4\n STATEMENT 1\n PUSHZ4\n PUSHZ4\n PUSHI_1\n PUSHI_1\n PUSHI_1\n"
             "FOR_ENTER_I 4 0 253 end\n end:\n LEAVE 0",
             "ENTER 1 8 0 4\n STATEMENT 1\n PUSHZ_V\n DYNBIND_COPYBACK 8\n LEAVE 0",
             "ENTER 0 4 8 4\n STATEMENT 1\n LEAVE 0",  // other parameters than declared
         }) {
        EXPECT_EQ(machine.Run(machine.Add(code)), -1013) << code;
    }
}

TEST_F(Errors, RefuseCodeThatTakesValuesForOthers) {
    // The Variant covers bytes 0 to 15 and the Integer 16 and 17, so a number stored at 8 hits the
    // middle of the one, and eight bytes stored at 16 run past the other.
    machine.locals = {Machine::Local(ORX_DATATYPE_VARIANT, 0), Machine::Local(ORX_DATATYPE_INTEGER, 16)};
    for (const char* code : {
             "PUSHI4 1000|DEREF4|POP",                          // a number as an address
             "PUSHI_1|PUSHA_LOC_DESCR 0|STORE4",                // a number into a String
             "PUSHZ8|PUSHZ8|PUSHA_LOC 0|STORE_V",               // numbers as a Variant
             "PUSHI_1|PUSHA_LOC 8|STORE4",                      // and in the middle of one
             "PUSHI8 1|PUSHA_LOC 16|STORE8",                    // behind an Integer
             "PUSHI_5|NOPOP_O 24|POP|PUSH4_NONULL_LOC 24",      // a number as an object
             "PUSHI_1|PUSHI_1|JUMPIF_TRUE in|PUSHI_1|in:|POP",  // two ways with different stacks
             "PUSHA_LOC 0|CVT_BYREF_V 12|PUSHA_LOC 0|STORE_V",  // what refers to a variable may outlive it
             "PUSHI4 1000|STORE_LOC4 32|FOR_NEXT_I 32 24 28 253 in|in:",  // a loop's variable
         }) {
        std::string lines = std::string("ENTER 1 48 0 4|STATEMENT 1|") + code + "|STATEMENT 2|LEAVE 0";
        std::replace(lines.begin(), lines.end(), '|', '\n');
        EXPECT_EQ(machine.Run(machine.Add(lines)), -1013) << code;
    }
}

// Which arguments another module's procedure takes shows when it is called.
TEST_F(Errors, RefuseArgumentsForAnotherProcedure) {
    uint16_t length = machine.Add(R"(
        ENTER 0 0 4 4
        STATEMENT 1
        PUSHZ4
        PUSH_ADDR -52
        PUSH_CONTEXT
        BUILTIN 118
        STORE_LOC4 -56
        STATEMENT 2
        LEAVE 0
    )",
                                  {ORX_DATATYPE_STRING}, ORX_DATATYPE_LONG);
    // The module names itself as an external one, so CALLX finds the procedure by its name and can
    // compare the arguments only at the call. A Long where a String is due is refused, and so is
    // taking 8 bytes for a result of 4.
    machine.module.externalModules = {{"test", Machine::handle}};
    machine.module.externalFunctions = {{machine.module.procedures[length].name}};
    for (auto [argument, behind, outcome] : std::initializer_list<std::tuple<const char*, const char*, int>>{
             {"PUSHA_LOC_DESCR 0", "POP4", 0},
             {"PUSHI4 1000\n GENREF4 0", "POP4", -1013},
             {"PUSHA_LOC_DESCR 0", "POP8", -1013},
         }) {
        std::string code = std::string("ENTER 1 16 0 4\n STATEMENT 1\n PUSHZ4\n ") + argument +
                           "\n CALLX 0\n " + behind + "\n STATEMENT 2\n LEAVE 0";
        EXPECT_EQ(machine.Run(machine.Add(code)), outcome) << code;
        EXPECT_EQ(OrxThreadHalt(machine.thread), 0);
    }
}

TEST_F(Errors, SayWhereAModuleIsDamaged) {
    uint16_t damaged = machine.Add("ENTER 0 0 0 4\n STATEMENT 1\n POP4\n LEAVE 0");
    uint16_t sub = machine.Add("ENTER 0 0 0 4\n STATEMENT 1\n STATEMENT 7\n CALL " + std::to_string(damaged) +
                               "\n LEAVE 0");
    EXPECT_EQ(machine.Run(sub), -1013);
    // The damaged procedure never starts, so the line is that of the caller's statement 7. In the
    // text, 14 is the offset of POP4 behind ENTER with 10 bytes and STATEMENT with 4.
    EXPECT_EQ(machine.Error().line, 107);
    EXPECT_STREQ(machine.Error().text,
                 "Module test is damaged: POP4 at 14 of P1 takes more from the stack than there is");
}
