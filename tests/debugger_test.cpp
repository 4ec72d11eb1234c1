// A small debugger, which knows nothing of the engine but its public header.

#include <gtest/gtest.h>

#include <cstring>
#include <filesystem>
#include <functional>
#include <map>
#include <sstream>

#include "orx.h"
#include "temporary_folder.h"

static constexpr const char* source = R"(Dim total As Long
Function Half(n As Integer, unit As String) As Integer
    Dim parts(1 To 2) As Integer, kept
    parts(2) = n \ 2
    kept = unit & parts(2)
    Half = n / 2
End Function
Sub Show(value As Double)
    Stop
    Print value; total
End Sub
Sub Main
    Dim count As Integer, unit As String
    count = 3
    unit = "cm"
    total = 10 \ (count - 3)
    Show Half(count, unit)
    Print unit
End Sub
)";

namespace {

// Runs macros on one thread of a new instance and looks into them between statements. A test sets
// its answers with AskAt, starts with RunMain, and resumes the thread itself when an answer has
// interrupted the run.
class Debugger : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_EQ(OrxInitiate(&instance, 0), 0);
        ASSERT_EQ(OrxCreateThread(instance, &thread), 0);
        OrxSetUserIOCallBackEx(instance, Print, 1);
        // The text is static and would otherwise still hold the output of the test before.
        printed.clear();
        Load("macro", source);
    }
    void TearDown() override { EXPECT_EQ(OrxTerminate(instance), 0); }

    // Compiles and loads a macro, whose module then replaces the former one in later calls of
    // RunMain and Variable. The file names are relative, so the temporary folder must be the
    // current one.
    void Load(const std::string& name, const char* text) {
        std::string file = name + ".orx", compiled = name + ".orb";
        folder.Write(file, text);
        ASSERT_EQ(OrxCompile(instance, file.c_str(), compiled.c_str(), Complain, nullptr, nullptr, nullptr),
                  0);
        ASSERT_EQ(OrxLoad(instance, name.c_str(), &module), 0);
    }

    // With a count of 1 the engine asks at each statement; with 0 the tests are asked about
    // errors, stops and breakpoints. An answer of 0 lets the macro go on, and ORX_INTERRUPTED
    // makes the running call return.
    void AskAt(int16_t count, std::function<ORX_ERROR(ORX_ERROR reason)> answer) {
        answerOf = std::move(answer);
        // The engine takes a plain function, so the lambda captures nothing and finds the answer
        // in a static member.
        OrxSetCallBack(
            instance, [](ORX_ERROR reason) { return answerOf(reason); }, count);
    }

    // Returns at the end of the macro or at an interruption. In the second case the calls remain
    // on the thread and can be inspected, resumed or halted.
    ORX_ERROR RunMain() {
        uint16_t main = 0;
        EXPECT_EQ(OrxFindProc(instance, module, "main", &main), 0);
        return OrxCallProc(thread, module, main, nullptr);
    }
    uint16_t State() {
        ORX_THREAD_INFO info{};
        EXPECT_EQ(OrxGetThreadInfo(thread, &info, sizeof info), 0);
        return info.state;
    }

    // Where the thread stands, the outermost call last.
    std::string Calls() {
        orxCallFrameEnumerator* enumerator = nullptr;
        EXPECT_EQ(OrxBeginEnumCallFrame(thread, &enumerator), 0);
        std::string calls;
        ORX_CALLFRAME_INFO call;
        // Gives for example "Half:4 Main:17 ", the innermost call first.
        while (OrxGetNextCallFrame(enumerator, &call, sizeof call) == 0)
            calls += call.procedure + (":" + std::to_string(call.line)) + " ";
        EXPECT_EQ(OrxEndEnumCallFrame(enumerator), 0);
        return calls;
    }

    // The statements of the last compile that came from included files, by procedure and offset.
    std::map<std::pair<uint16_t, uint16_t>, std::string> Included() {
        std::map<std::pair<uint16_t, uint16_t>, std::string> places;
        ORX_INCLUDED_STATEMENT statement;
        // The index runs from 0 until the engine has no further statement and returns an error.
        for (uint32_t i = 0; OrxGetIncludedStatement(instance, i, &statement) == 0; i++)
            places[{statement.procedure, statement.offset}] =
                std::filesystem::path(statement.file).filename().string() + ':' +
                std::to_string(statement.line);
        return places;
    }

    // Level 0 is the innermost call and 1 its caller. The flags choose which kinds of variables
    // are listed, as "name=value ".
    std::string Variables(uint16_t flags, int16_t level = 0) {
        orxVarEnumerator* enumerator = nullptr;
        EXPECT_EQ(OrxBeginEnumVar(thread, module, flags, level, &enumerator), 0);
        std::ostringstream text;
        ORX_VAR_INFO variable;
        while (OrxGetNextVar(enumerator, &variable, sizeof variable) == 0)
            text << variable.name << "=" << ValueOf(variable.type, variable.value) << " ";
        EXPECT_EQ(OrxEndEnumVar(enumerator), 0);
        return text.str();
    }
    template <typename T>
    static T Read(const void* value) {  // at any address
        T copy;
        // The address may not be aligned for T, so the bytes are copied instead of being read
        // through a cast pointer.
        std::memcpy(&copy, value, sizeof copy);
        return copy;
    }
    static std::string ValueOf(ORX_DATATYPE type, void* value) {
        std::ostringstream text;
        // Of an array just the element 2 is shown, as "?,4". The call replaces value with the
        // element's address, so that the switch below treats it like a simple variable.
        if (type & ORX_DATATYPE_ARRAY) {
            constexpr int16_t second = 2;
            EXPECT_EQ(OrxGetArrayElement(static_cast<ORX_DESCR*>(value), &second, 1, &value), 0);
            text << "?,";
        }
        // The low byte is the element type without flags such as that of an array.
        switch (type & 0xff) {
            case ORX_DATATYPE_INTEGER: text << Read<int16_t>(value); break;
            case ORX_DATATYPE_LONG: text << Read<int32_t>(value); break;
            case ORX_DATATYPE_DOUBLE: text << Read<double>(value); break;
            case ORX_DATATYPE_STRING: text << static_cast<ORX_DESCR*>(value)->data.Get(); break;
            case ORX_DATATYPE_VARIANT: text << static_cast<ORX_VARIANT*>(value)->asString.Get(); break;
            default: ADD_FAILURE() << "type " << type;
        }
        return text.str();
    }

    // Refers to the macro's own storage, so an assignment changes the variable in the running
    // macro. T must have the size of the declared type: int16_t for Integer, int32_t for Long.
    template <typename T>
    T& Variable(const char* name, uint16_t flags, int16_t level = 0) {
        ORX_VAR_INFO variable{};
        EXPECT_EQ(OrxGetVarInfo(thread, module, name, flags, level, &variable, sizeof variable), 0) << name;
        return *static_cast<T*>(variable.value.Get());
    }

    static ORX_ERROR Print(const ORX_DESCR* text, ORX_DESCR*, orxContext*) {
        // Appended by its length, as a descriptor's text needn't end with a zero.
        printed.append(text->data, text->length);
        return 0;
    }
    // Makes each message of the compiler a test failure that shows the macro's line.
    static ORX_ERROR Complain(int16_t, ORX_ERROR code, int32_t line, const char*, const char* text) {
        ADD_FAILURE() << "line " << line << ": " << code << " " << text;
        return 0;
    }

    TemporaryFolder folder;
    orxInstance* instance = nullptr;
    orxThread* thread = nullptr;
    ORX_MODULE module = 0;
    // Both are static because the callbacks are plain functions that get no pointer to the
    // fixture.
    static inline std::string printed;
    static inline std::function<ORX_ERROR(ORX_ERROR)> answerOf;
};

}  // namespace

TEST_F(Debugger, StepsAndMendsWhatGoesWrong) {
    std::string steps;
    // Interrupts before each statement, so the loop below sees the macro one step at a time.
    AskAt(1, [](ORX_ERROR) { return ORX_INTERRUPTED; });
    ORX_ERROR outcome = RunMain();
    while (outcome == ORX_INTERRUPTED) {
        steps += Calls();
        int16_t mode = ORX_RESUME_SILENT;
        // Stopped means that an error holds the thread; at an ordinary step there is no error to
        // ask for.
        if (State() == ORX_THREAD_STOPPED) {
            ORX_ERROR_INFO error{};
            EXPECT_EQ(OrxGetErrorInfo(thread, &error, sizeof error), 0);
            steps += "(" + std::to_string(error.error) + ") ";
            if (error.error == 11) Variable<int16_t>("count", ORX_VARS_LOCALS) = 5;
            if (error.error == ORX_INTERRUPTED) mode = ORX_RESUME_NEXT_STATEMENT;
        }
        steps += "| ";
        outcome = OrxResumeThread(thread, mode);
    }
    EXPECT_EQ(outcome, 0);
    EXPECT_EQ(steps,
              "Main:14 | Main:15 | Main:16 | Main:16 (11) | Main:17 | "
              "Half:4 Main:17 | Half:5 Main:17 | Half:6 Main:17 | Half:7 Main:17 | "
              "Show:9 Main:17 | Show:9 Main:17 (-1083) | Show:10 Main:17 | Show:11 Main:17 | "
              "Main:18 | Main:19 | ");
    // Half is 5 / 2 = 2.5, which rounds to the even 2 on its way into an Integer.
    EXPECT_EQ(printed, " 2  5 cm");
}

TEST_F(Debugger, ReadsAndChangesTheVariablesOfEveryCall) {
    constexpr uint16_t ofAllCalls = 0x33;
    ORX_BREAKPOINT place{module, 7, 0};
    ASSERT_EQ(OrxSetBreakPoint(instance, 0, &place, sizeof place, 0), 0);
    AskAt(0, [&](ORX_ERROR reason) {
        if (reason == 11) {
            Variable<int16_t>("count", ORX_VARS_LOCALS) = 9;
            return ORX_ERROR{0};
        }
        EXPECT_EQ(reason, ORX_AT_BREAKPOINT);
        EXPECT_EQ(Variables(ofAllCalls), "Half=4 n=9 unit=cm parts=?,4 kept=cm4 count=9 unit=cm ");
        EXPECT_EQ(Variables(ORX_VARS_MODULE), "total=0 ");
        Variable<int16_t>("Half", ORX_VARS_PARAMETERS) = 35;
        // n refers to the caller's variable, so Main's count is 7 afterwards.
        Variable<int16_t>("n", ORX_VARS_PARAMETERS) = 7;
        Variable<int32_t>("total", ORX_VARS_MODULE) = 70000;
        // A string is changed through the engine, which manages its storage; level 1 is the unit
        // of Main.
        EXPECT_EQ(OrxSetStringDescr(thread, &Variable<ORX_DESCR>("unit", ORX_VARS_LOCALS, 1), "mm", 2), 0);
        return ORX_INTERRUPTED;
    });
    EXPECT_EQ(RunMain(), ORX_INTERRUPTED);
    EXPECT_EQ(Calls(), "Half:7 Main:17 ");
    EXPECT_EQ(Variables(ofAllCalls, 1), "count=7 unit=mm ");
    // The Stop in Show still lies ahead, and this answer lets the run pass it.
    AskAt(0, [](ORX_ERROR) { return ORX_ERROR{0}; });
    EXPECT_EQ(OrxResumeThread(thread, ORX_RESUME_SILENT), 0);
    EXPECT_EQ(printed, " 35  70000 mm");
}

TEST_F(Debugger, LeavesTheMacroItsErrors) {
    Load("errors", R"(Sub Main
        On Error GoTo failed
        Error 9
        On Error Resume Next
        Error 11
        Print Err; Erl
        Exit Sub
failed:
        Print Err; Erl; Error$
        Resume Next
    End Sub)");
    for (uint16_t line = 2; line <= 11; line++) {
        const ORX_BREAKPOINT place = {module, line, 0};
        OrxSetBreakPoint(instance, int16_t(line), &place, sizeof place, 0);
    }
    int stops = 0;
    ORX_ERROR outcome = RunMain();
    // Errors that the macro handles itself must not end the run here: the loop would leave with
    // another outcome than 0.
    for (; outcome == ORX_AT_BREAKPOINT; stops++) outcome = OrxResumeThread(thread, ORX_RESUME_SILENT);
    EXPECT_EQ(outcome, 0);
    EXPECT_EQ(stops, 9);
    EXPECT_EQ(printed, " 9  3 Subscript out of range 11  5 ");
}

TEST_F(Debugger, EndsARunFromAnyPlace) {
    // Passes the division by zero and halts at the next question, the Stop in Show, before
    // anything is printed.
    AskAt(0, [&](ORX_ERROR reason) { return reason == 11 ? ORX_ERROR{0} : OrxThreadHalt(thread); });
    EXPECT_EQ(RunMain(), ORX_HALTED);
    EXPECT_EQ(State(), ORX_THREAD_IDLE);
    EXPECT_EQ(Calls(), "");

    OrxSetCallBack(instance, nullptr, 0);
    // Without a callback the division by zero ends the call, but the thread still stands in the
    // module. That is why it can't be unloaded until the thread is halted.
    EXPECT_EQ(RunMain(), ORX_NOT_HANDLED);
    EXPECT_EQ(OrxUnload(instance, module), -1018);
    EXPECT_EQ(OrxThreadHalt(thread), 0);
    EXPECT_EQ(OrxUnload(instance, module), 0);
    EXPECT_EQ(printed, "");
}

TEST_F(Debugger, KnowsTheLinesOfIncludedFiles) {
    // This file is included in Add and in Main, so an offset identifies a statement only together
    // with its procedure.
    folder.Write("inner.inc",
                 "count = count + 1\n\nSelect Case count\nCase 1\nPrint 1\nCase Else\nEnd Select");
    folder.Write("outer.inc",
                 "Sub Add(count)\n'$Include: 'inner.inc'\nIf count = 1 Then\nPrint 2\nEnd If\nEnd Sub\n");
    Load("including",
         "Sub First\nEnd Sub\n'$Include: 'outer.inc'\nSub Main\nAdd 0\n'$Include: 'inner.inc'\n"
         "Print 3\nEnd Sub\n");
    // Taken after the compile and before the run, as the callback looks up each statement in it.
    const auto included = Included();
    std::string steps;
    AskAt(1, [&](ORX_ERROR) {
        orxCallFrameEnumerator* enumerator = nullptr;
        ORX_CALLFRAME_INFO call{};
        uint16_t offset = 0;
        OrxBeginEnumCallFrame(thread, &enumerator);
        OrxGetNextCallFrame(enumerator, &call, sizeof call);
        OrxEndEnumCallFrame(enumerator);
        EXPECT_EQ(OrxGetStatementOffset(thread, 0, &offset), 0);
        // A statement that isn't in the map belongs to the main file, and the line of the call is
        // already right.
        auto place = included.find({call.procedureIndex, offset});
        steps += (place == included.end() ? std::to_string(call.line) : place->second) + ' ';
        return ORX_ERROR{0};
    });
    EXPECT_EQ(RunMain(), 0);
    EXPECT_EQ(steps,
              "5 inner.inc:1 inner.inc:3 inner.inc:4 inner.inc:5 inner.inc:5 outer.inc:3 outer.inc:4 "
              "outer.inc:5 outer.inc:6 inner.inc:1 inner.inc:3 inner.inc:4 inner.inc:5 inner.inc:5 7 8 ");
    uint16_t offset = 0;
    EXPECT_NE(OrxGetStatementOffset(thread, 1, &offset), 0) << "nothing runs";
}
