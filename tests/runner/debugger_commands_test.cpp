/*
 * Runs small macros under the debugger and compares where it paused, what was printed and what the
 * host was told. A test writes the macro, sets breakpoints, lines up answers and then gives a
 * command. The command returns when the macro has ended; until then a pause takes the next of the
 * answers, which steps, runs on or halts. Once none is left, a pause ends the macro.
 */
#include "dialogs/false_windows.h"
#include "platform/spelled_names.h"
#include "runner/debugging_host.h"

// The tests count on the lines of this text: Half computes in 3 and 4, Main calls it in 8 and 10
// and prints in 9 and 11. The declarations in 2 and 7 are no place to pause.
static constexpr const char* halves = R"(Function Half(n As Integer) As Integer
    Dim result As Integer
    result = n \ 2
    Half = result
End Function
Sub Main
    Dim i As Integer
    i = Half(10)
    Print i
    i = Half(4)
    Print i
End Sub
)";
static constexpr const char* endless = "Sub Main\n  Do\n    n = n + 1\n  Loop\nEnd Sub\n";
static constexpr const char* failing = "Sub Main\n  x% = 30000\n  x% = x% * 2\n  Print \"behind\"\nEnd Sub\n";

using Lines = std::vector<int>;

TEST_F(HostTest, RunsAMacroAndShowsItsStates) {
    Edit("v.orx", halves);
    host.debugger.RunCommand();
    EXPECT_EQ(host.output, " 5 \r\n 2 \r\n");
    EXPECT_EQ(host.states, "RUNNING EDITING ");
    EXPECT_FALSE(host.active->readOnly);
}

TEST_F(HostTest, BeginsEachRunWithNewGlobals) {
    folder.Write("part.orx", "Global total As Integer\nSub Book\n  total = total + 1\nEnd Sub\n");
    Edit("v.orx",
         "Global total As Integer\nDeclare Sub Book BasicLib \"part\"\nSub Main\n  Book\n  Print total\nEnd "
         "Sub\n");
    host.debugger.RunCommand();
    // The second run prints 1 again, not 2, as Book starts with a new total. The third declares
    // total As Long, which would clash with an Integer left from before.
    host.debugger.RunCommand();
    folder.Write("v.orx",
                 "Global total As Long\nSub Main\n  total = total + 70000\n  Print total\nEnd Sub\n");
    host.debugger.RunCommand();
    EXPECT_EQ(host.output, " 1 \r\n 1 \r\n 70000 \r\n");
    ORX_VAR_INFO clipboard;  // and other objects of the host stay
    EXPECT_EQ(OrxGetGlobal(host.Instance(), "Clipboard", &clipboard, sizeof clipboard), 0);
}

TEST_F(HostTest, StepsIntoOverAndOut) {
    Edit("v.orx", halves);
    // From 8, two steps into Half lead to 3 and 4, and the step out to 9, behind the call.
    // Stepping over 10 runs the second call without a pause, so 11 follows, and the last step out
    // ends Main.
    Answer({&Debugger::StepIntoCommand, &Debugger::StepIntoCommand, &Debugger::StepOutCommand,
            &Debugger::StepOverCommand, &Debugger::StepOverCommand, &Debugger::StepOutCommand});
    host.debugger.StepIntoCommand();
    EXPECT_EQ(host.pauses, (Lines{8, 3, 4, 9, 10, 11}));
    EXPECT_EQ(host.output, " 5 \r\n 2 \r\n");
    EXPECT_EQ(host.states, "DEBUGGING EDITING ");
}

TEST_F(HostTest, StopsAtBreakpointsAndShowsTheCalls) {
    Edit("v.orx", halves).breakpoints = {4};
    std::vector<std::string> calls;
    // The breakpoint is met once in each call of Half. The first answer runs on, so that 5 is
    // printed; the second halts before the 2.
    host.answers = {[&] {
                        calls = host.callStack;
                        host.debugger.RunCommand();
                    },
                    [&] { host.debugger.Halt(); }};
    host.debugger.RunCommand();
    EXPECT_EQ(calls, (std::vector<std::string>{"Half - v(4)", "Main - v(8)"}));
    EXPECT_EQ(host.pauses, (Lines{4, 4}));
    EXPECT_EQ(host.output, " 5 \r\n");
    EXPECT_TRUE(host.console.ends_with("Stopped Executing MAIN in " + host.active->path + "\r\n"));
    EXPECT_EQ(host.active->breakpoints, (Lines{4}));
}

TEST_F(HostTest, StopsAtBreakpointsOfMacrosWithLongForeignNames) {
    std::string name;
    // A hundred letters of two bytes in UTF-8 give a name of 200 bytes, still within the 255 that
    // common file systems allow.
    for (int i = 0; i < 100; i++) name += "\u0436";
    folder.Write(name + ".orx", halves);
    host.Open(platform::nameFromUtf8(folder.Path(name + ".orx"))).breakpoints = {4};
    host.debugger.RunCommand();
    EXPECT_EQ(host.pauses, Lines{4});
}

TEST_F(HostTest, ShowsTheFileOfAModuleThatAnotherFolderHas) {
    const std::string called = "Function Half(n As Integer) As Integer\n  Half = n \\ 2\nEnd Function\n";
    folder.Write("lib/part.orx", called);
    folder.Write("part.orx", "Rem it has nothing but the name\nSub Other\nEnd Sub\n");
    // This breakpoint lies in the other part.orx and must not stop the macro, which calls the one
    // in lib.
    Edit("part.orx", folder.Read("part.orx")).breakpoints = {3};
    FileEditor& macro = Edit("v.orx",
                             "Declare Function Half BasicLib \"lib/part\" (n As Integer) As Integer\n"
                             "Sub Main\n  Print Half(4)\nEnd Sub\n");
    std::string shown;
    host.answers = {[&] { host.debugger.StepIntoCommand(); },
                    [&] {
                        shown = host.active->path;
                        host.active->breakpoints = {3};
                        host.debugger.Halt();
                    }};
    host.debugger.StepIntoCommand();
    EXPECT_EQ(shown, folder.Path("lib/part.orx"));
    EXPECT_EQ(host.pauses, (Lines{3, 2}));

    // The pause made another file active, and the command runs the active one.
    host.active = &macro;
    host.pauses.clear();
    host.debugger.RunCommand();
    EXPECT_EQ(host.pauses, Lines{3}) << "the breakpoint there";
    EXPECT_EQ(host.message, "") << "which stands in no other file of this name";

    std::filesystem::remove(folder.Path("lib/part.orx"));  // its module stays
    host.editors.remove_if(
        [&](const FileEditor& editor) { return editor.path == folder.Path("lib/part.orx"); });
    host.active = &macro;
    host.pauses.clear();
    Answer({&Debugger::StepIntoCommand});
    host.debugger.StepIntoCommand();
    // With neither source nor editor for Half, the step into it comes out at the end of Main.
    EXPECT_EQ(host.pauses, (Lines{3, 4})) << "there is nothing to be shown of it";
}

TEST_F(HostTest, KnowsLoadedModulesThatWereCompiledAgain) {
    host.keepsModules = true;
    for (const char* name : {"macro.orx", "script.spt"}) {
        FileEditor& macro = Edit(name, "Sub Main\n  Print 1\nEnd Sub\n");
        host.debugger.RunCommand();
        folder.Write(name, "Sub Main\n  Print 22\nEnd Sub\n");
        ASSERT_EQ(host.freshModules.Compile(macro.path), 0);
        ORX_MODULE module = 0;
        // The module loaded by the run is older than the one compiled since, and still has to be
        // found by the path of its source.
        EXPECT_EQ(host.modules.FindModuleOf(macro.path, module), 0) << name;
    }
}

TEST_F(HostTest, PausesAndEndsAnEndlessMacro) {
    Edit("v.orx", endless);
    // The first PauseOrHalt comes while the macro runs and pauses it; the second, at the pause,
    // ends it.
    host.event = [&] { host.debugger.PauseOrHalt(); };
    Answer({&Debugger::PauseOrHalt});
    host.debugger.RunCommand();
    EXPECT_EQ(host.pauses.size(), 1u);
    EXPECT_EQ(host.GetRunState(), RunState::editing);
}

TEST_F(HostTest, PausesInAModuleWithoutASourceAtTheCallThatLeadsThere) {
    constexpr const char* calling = "Declare Sub Spin BasicLib \"lib\"\nSub Main\nPrint 1\nSpin\nEnd Sub\n";
    FileEditor& editor = Edit("v.orx", calling);
    folder.Write("lib.orx", "Sub Spin\nDo\nLoop\nEnd Sub\n");
    ASSERT_EQ(host.compiler.CompileMacro(*host.files.FindSource(folder.Path("lib.orx"), true)), 0);
    // The compiled module is enough to run Spin, but without its text there is no line to show.
    std::filesystem::remove(folder.Path("lib.orx"));
    host.editors.remove_if([&](const FileEditor& other) { return &other != &editor; });
    host.active = &editor;
    bool isAsked = false;
    host.answer = [&](HostNotice& notice) {
        ORX_CALLFRAME_INFO call{};
        // The frame is only read if the call that fills it succeeded, which the order of the
        // conditions ensures. isAsked keeps the request to the first statement seen within Spin.
        const bool isThere = notice.event == HostEvent::statement &&
                             host.calls.GetCallFrame(notice.thread, 1, call) == 0 &&
                             call.procedure == std::string_view("Spin");
        if (isThere && !std::exchange(isAsked, true)) host.debugger.PauseOrHalt();
        return 0;
    };
    host.answers = {[&] { host.debugger.PauseOrHalt(); }};
    host.debugger.RunCommand();
    EXPECT_EQ(host.pauses, std::vector<int>{4});
}

TEST_F(HostTest, KeepsAStopThatABreakpointOvertakes) {
    FileEditor& editor = Edit("v.orx", endless);
    editor.breakpoints = {3};
    host.answers = {[&] {
        host.debugger.RunCommand();
        host.debugger.Halt();
    }};
    host.debugger.RunCommand();
    EXPECT_EQ(host.pauses.size(), 1u);
}

TEST_F(HostTest, PausesAtAnErrorAndGoesOnBehindIt) {
    Edit("v.orx", failing);
    Answer({&Debugger::RunCommand});
    host.debugger.RunCommand();
    EXPECT_EQ(host.pauses, (Lines{3}));
    EXPECT_TRUE(
        host.console.ends_with("v!Main(3) - R6 \"Overflow: Integers give an Integer, up to 32767: "
                               "declare one As Long\"\r\n"))
        << host.console;
    EXPECT_EQ(host.output, "behind\r\n");
}

TEST_F(HostTest, ReportsAnErrorOnceWhereNoSourceCanBeShown) {
    MacroRuns& runs = host.runs;
    folder.Write("v.orx", failing);
    FileEditor macro(folder.Path("v.orx"));
    host.canShowSources = false;
    EXPECT_EQ(runs.RunMacro(&macro, {}), ORX_NOT_HANDLED);
    // The expected text begins with the end of the line before the error, which names a file, so
    // that a second report of the error would be noticed.
    EXPECT_TRUE(
        host.console.ends_with(".orx\r\nv!Main(3) - R6 \"Overflow: Integers give an Integer, up to 32767: "
                               "declare one As Long\"\r\n"))
        << host.console;

    // Stop would pause the macro, but where no source can be shown it goes on to the Print.
    folder.Write("v.orx", "Sub Main\n  Stop\n  Print \"on\"\nEnd Sub\n");
    EXPECT_EQ(runs.RunMacro(&macro, {}), 0);
    EXPECT_EQ(host.output, "on\r\n");
}

TEST_F(HostTest, AnimatesUntilItIsPaused) {
    Edit("v.orx", halves);
    host.debugger.ChangeAnimateDelay(20);
    // Three pauses pass by themselves, the fourth asks for a lasting one, and the fifth answer
    // then lets the macro run to its end.
    host.answers.assign(3, [] {});
    host.answers.push_back([&] { host.debugger.PauseOrHalt(); });
    host.answers.push_back([&] { host.debugger.RunCommand(); });
    host.debugger.AnimateCommand();
    EXPECT_EQ(host.pauses.size(), 5u);
    EXPECT_EQ(host.output, " 5 \r\n 2 \r\n");
}

TEST_F(HostTest, RunsToTheCursorAndKeepsTheBreakpoints) {
    FileEditor& editor = Edit("v.orx", halves);
    // The cursor stands on the breakpoint, so the end of the run to the cursor mustn't take the
    // breakpoint along.
    editor.breakpoints = {9};
    editor.caret = 9;
    host.answers = {[&] {
                        editor.caret = 11;
                        host.breakpoints.RunToCursorCommand();
                    },
                    [&] { host.debugger.RunCommand(); }};
    host.breakpoints.RunToCursorCommand();
    EXPECT_EQ(host.pauses, (Lines{9, 11}));
    EXPECT_EQ(editor.breakpoints, (Lines{9}));

    editor.breakpoints = {};
    editor.caret = 4;  // left before it is reached
    host.pauses.clear();
    folder.Write("v.orx", std::string("Sub Main\nEnd Sub\nSub Other\n  Print\nEnd Sub\n"));
    editor.modified = true;
    host.breakpoints.RunToCursorCommand();
    EXPECT_EQ(host.pauses, Lines{});
    EXPECT_EQ(editor.breakpoints, Lines{});
    ORX_BREAKPOINT left{};
    // The stop at the cursor was not reached, as Main doesn't call Other, and must not stay behind
    // for a later run.
    EXPECT_NE(OrxGetBreakPoint(host.Instance(), 0, &left, sizeof left), 0);
}

TEST_F(HostTest, MovesBreakpointsToStatementsAndTakesThemBack) {
    FileEditor& editor = Edit("v.orx", halves);
    auto toggleAt = [&](int line) {
        editor.caret = line;
        host.breakpoints.ToggleBreakpointCommand();
        return editor.breakpoints;
    };
    std::vector<Lines> marks;
    std::vector<std::string> told;
    host.answers = {[&] {
        for (int line : {2, 3, 2, 9, 9, 13}) {
            marks.push_back(toggleAt(line));
            told.push_back(host.status);
        }
        host.debugger.RunCommand();
    }};
    host.debugger.StepIntoCommand();
    EXPECT_EQ(marks, (std::vector<Lines>{{3}, {}, {3}, {3, 9}, {3}, {3}}));
    told.resize(2);
    EXPECT_EQ(told, (std::vector<std::string>{"Breakpoint at line 3.", "No breakpoint at line 3 any more."}));
    EXPECT_EQ(host.beeps, 2);  // one of them for the compile
    EXPECT_EQ(host.pauses, (Lines{8, 3}));
}

// Each line once for each time that its condition is computed, or that its first statement runs.
TEST_F(HostTest, PausesBeforeTheConditionOfAnElseIf) {
    Edit("v.orx", R"(Sub Main
    For i = 1 To 3
        If i = 1 Then
            Print 1
        ElseIf i = 2 Then
            Print 2
        Else
            Print 3
        End If
    Next
    Do While i < 6
        i = i + 1
    Loop : Print "behind"
End Sub
)")
        .breakpoints = {5, 13};
    host.answers.assign(4, [&] { host.debugger.RunCommand(); });
    host.debugger.RunCommand();
    // With i at 1 the If holds and the ElseIf isn't computed, so 5 comes for 2 and 3 only. The Do
    // loop takes i from 4 to 6 in two rounds, and the Print behind Loop brings no further pause.
    EXPECT_EQ(host.pauses, (Lines{5, 5, 13, 13}));
    EXPECT_EQ(host.output, " 1 \r\n 2 \r\n 3 \r\nbehind\r\n");
}

TEST_F(HostTest, NamesBreakpointsThatNoStatementTakes) {
    const struct {
        Lines lines;
        const char* message;
    } cases[] = {
        {{12}, "breakpoint in file P on line 12."},
        {{13, 17}, "breakpoints in file P on lines 13 and 17."},
        {{13, 15, 17}, "breakpoints in file P on lines 13, 15, and 17."},
        {{12, 13, 14, 15, 16, 17, 18, 19, 20, 21, 22},
         "breakpoints in file P on lines 12, 13, 14, 15, 16, 17, 18, 19, 20, 21, etc."},
    };
    // The 20 empty lines give each case lines that exist but hold no statement.
    FileEditor& editor = Edit("v.orx", "Sub Main\nPrint\nEnd Sub\n" + std::string(20, '\n'));
    for (const auto& [lines, message] : cases) {
        editor.breakpoints = lines;
        host.debugger.RunCommand();
        std::string expected = std::string("Unable to resolve ") + message;
        // P keeps the place of the path, which is only known once the editor is open.
        expected.replace(expected.find(" P "), 3, ' ' + editor.path + ' ');
        EXPECT_EQ(host.message, expected);
        EXPECT_EQ(editor.breakpoints, Lines{});
    }
}

TEST_F(HostTest, HidesADialogWhileItsFunctionIsPaused) {
    FalseWindows::Begin();
    ASSERT_EQ(OrxSetWindows(host.Instance(), &FalseWindows::hooks, sizeof FalseWindows::hooks), 0);
    FalseWindows::Click("OK");
    Edit("v.orx", R"(Function Watch(control As String, action As Integer, value As Long) As Integer
    Print action
End Function
Sub Main
    Begin Dialog Question 200, 100, "Sure?", .Watch
        OKButton 5, 5, 40, 14
    End Dialog
    Dim asked As Question
    Print Dialog(asked)
End Sub
)")
        .breakpoints = {2};
    int whilePaused = 0;
    host.answers = {[&] {
        // Noted during the pause, since the dialog has to be hidden by then and not just when the
        // macro ends.
        whilePaused = host.hiddenBefore;
        host.debugger.RunCommand();
    }};
    host.debugger.RunCommand();
    EXPECT_EQ(whilePaused, 1);
    EXPECT_EQ(host.hiddenDialogs, 2);  // the second pause ends the macro
}
