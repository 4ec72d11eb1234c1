/*
 * Drives the editor's main window with simulated keys, commands and dialog answers, and checks how
 * macros run, pause, step, show their variables and end. A test opens macros in the fixture's
 * folder and hands Run a list of callbacks, which act in turn while the macro is paused; a second
 * argument names the command that starts the run. Whatever must happen while a call blocks, such
 * as answering a message box, is set up before it with a timer or WhileRunning. Lines and columns
 * in Select and Lines() count from 0, while CaretLine and the status bar count from 1. Outcomes
 * are read from the console, the variables window, the title, the status bar or the pixels of the
 * pane.
 */
#include <sys/stat.h>

#include <QAbstractItemView>
#include <QApplication>
#include <QComboBox>
#include <QElapsedTimer>
#include <QLabel>
#include <QMenu>
#include <QMessageBox>
#include <QPlainTextEdit>
#include <QScrollBar>
#include <QStatusBar>
#include <QTimer>
#include <QWindow>
#include <filesystem>
#include <utility>

#include "editor/windows/change_value_dialog.h"
#include "editor_windows/editor_fixture.h"
#include "runner/variable_lookup.h"
#include "windows/dialogs/macro_dialog.h"
#include "windows_tools/find_control.h"
#include "windows_tools/keys.h"

namespace {

// Gives the last entry of the list of opened dialogs, or null when there is none. The timers that
// poll it also ask isVisible, because an entry in the list need not be on the screen yet.
const QWidget* openDialogOfMacro() {
    return MacroDialog::Opened().empty() ? nullptr : MacroDialog::Opened().back();
}

using DebuggingTest = EditorTest;

constexpr const char* counting =
    "Sub Main\n"
    "Dim i As Integer, s As String\n"
    "s = \"first\"\n"
    "For i = 1 To 3\n"
    "Print i; s\n"
    "Next\n"
    "End Sub\n";

constexpr const char* endless = "Sub Main\nDo\nLoop\nEnd Sub\n";

// Finds the text anywhere in a line, in spite of the parameter's name. A miss records a failure
// that doesn't end the test and gives 0, so the caller goes on with the first line. Some callers
// drop the result and use the call purely as a check that the text is there.
std::size_t lineWith(VariablesWindow& window, const std::string& start) {
    const TextLines& lines = window.Pane().Text().Lines();
    for (std::size_t line = 0; line < lines.Count(); line++)
        if (lines[line].text.find(start) != std::string::npos) return line;
    ADD_FAILURE() << "no variable " << start << " in:\n" << lines.TextIn({{}, lines.End()}, "\n");
    return 0;
}

// Takes the pixel 5 from the right edge at half the height of the line, where short lines have no
// letters, so that it sees the background. The line has to be scrolled into view, or the point
// lies outside the image.
QColor colourBehind(TextEdit& pane, std::size_t line) {
    const QImage shown = pane.viewport()->grab().toImage();
    return shown.pixelColor(shown.width() - 5, pane.RectangleAt({line, 0}).center().y());
}

// Answers the dialog that opens next.
void answerDialog(const QString& value) {
    // Has to be called before the command that opens the dialog: that command blocks in the
    // dialog's own event loop, and the timer fires inside it.
    QTimer::singleShot(20, [value] {
        // Without a modal window the cast gives null and the assertion fails. It then leaves just
        // this lambda, not the test that called answerDialog.
        auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
        ASSERT_TRUE(dialog && waitForFocusIn(*dialog));
        findControl<QPlainTextEdit>(*dialog, "value").insertPlainText(value);  // all is selected
        pressKeys("Return");
    });
}

// The examples are looked up below this directory, so the tests have to be started from the one
// that contains examples/shop.
const std::filesystem::path sources = std::filesystem::current_path();  // before a test has its folder

TEST_F(DebuggingTest, KnowsTheObjectsOfADocument) {
    frame.Execute(Command::console);
    EXPECT_FALSE(frame.Host().UseDocument("missing"));
    // Looks once without waiting, so checks of output that may come later wrap it in qWaitFor.
    auto shows = [&](const char* text) { return ConsoleText().find(text) != std::string::npos; };
    EXPECT_TRUE(QTest::qWaitFor([&] { return shows("missing.document"); })) << ConsoleText();
    std::filesystem::create_directory("received");
    for (const char* name : {"shop.db", "Shop.universe", "sales.document"})
        std::filesystem::copy(sources / "examples/shop" / name, folder.Path("received/") + name);
    ASSERT_TRUE(frame.Host().UseDocument("received/sales")) << ConsoleText();
    // Two scripts of the same name handle the same event, one beside the document and one beside
    // the macro. Their different output tells which of them was taken.
    folder.Write("received/Tamrel.spt", "Sub OnBeforeRefreshDocument\nPrint \"strange\"\nEnd Sub\n");
    folder.Write("Tamrel.spt", "Sub OnBeforeRefreshDocument\nPrint \"own\"\nEnd Sub\n");
    Open("a.spt",
         "Sub Main\nActiveDocument.Refresh\nPrint ActiveDocument.Name; ActiveDocument.Reports.Count\n"
         "Quit\nPrint \"never\"\nEnd Sub\n");
    Run();
    // Print puts a space before a positive number, so the name sales and the count 2 come out as
    // "sales 2".
    EXPECT_TRUE(QTest::qWaitFor([&] { return shows("sales 2"); })) << ConsoleText();
    EXPECT_TRUE(shows("own"));  // the scripts beside the macro, not those beside the document
    EXPECT_FALSE(shows("strange") || shows("never"));
}

TEST_F(DebuggingTest, GivesTheObjectsOfDocumentsToScriptsAlone) {
    frame.Execute(Command::console);
    std::filesystem::create_directory("shop");
    for (const char* name : {"shop.db", "Shop.universe", "sales.document", "filter.spt"})
        std::filesystem::copy(sources / "examples/shop" / name, folder.Path("shop/") + name);
    // Unlike its namesake in the test above, this one waits up to two seconds for the text, so it
    // can follow Run directly.
    auto shows = [&](const char* text) {
        return QTest::qWaitFor([&] { return ConsoleText().find(text) != std::string::npos; }, 2000);
    };
    frame.OpenFile(QString::fromStdString(folder.Path("shop/filter.spt")));
    Run();
    EXPECT_TRUE(shows("shop/large.txt")) << ConsoleText();
    EXPECT_NE(folder.Read("shop/large.txt").find("Germany"), std::string::npos);
    EXPECT_TRUE(shows(("Written: " + folder.Path("shop/large.txt")).c_str())) << ConsoleText();

    Open("shop/new.spt",
         "Sub Main\nDim rows As ZuDataProvider\nDocuments.Add.Activate\n"
         "Set rows = ActiveDocument.DataProviders.AddQueryTechnique(\"Shop\")\n"
         "rows.Queries(1).Results.Add \"Geography\", \"Region\"\nrows.Refresh\n"
         "Print rows.Columns(1).Count; \"regions\"\nActiveDocument.SaveAs \"regions\"\nEnd Sub\n");
    Run();
    EXPECT_TRUE(shows(" 3 regions")) << ConsoleText();
    EXPECT_TRUE(std::filesystem::exists(folder.Path("shop/regions.document")));

    // The procedure lives in a second script that is reached through Declare, so this also checks
    // that a called module knows the objects of documents.
    folder.Write("shop/other.spt", "Sub Tell\nPrint Documents.Count; \"open\"\nEnd Sub\n");
    Open("shop/calling.spt", "Declare Sub Tell BasicLib \"other\"\nSub Main\nTell\nEnd Sub\n");
    // Index 2 is the call of Tell. The run stops there, F8 steps into other.spt, and F5 lets it
    // finish.
    Editor().Pane().Select({{2, 0}, {2, 0}});
    pressKeys("F9");
    Run({[] { pressKeys("F8"); },
         [&] {
             EXPECT_TRUE(Editor().windowTitle().contains("other.spt"));
             pressKeys("F5");
         }});
    // A number is printed with a space on both sides, hence " 0 open". The count is 0 although the
    // script before had added a document, so documents don't outlive their run.
    EXPECT_TRUE(shows(" 0 open")) << ConsoleText();

    Open("shared.orx", "Const shown = 1\n");
    // Goes in before the Const that Open wrote and isn't saved by the test. The macro below
    // includes this file and prints the new constant.
    typeText("Const added = 5");
    pressKeys("Return");
    Open("including.spt",
         "'$Include: 'shared'\nSub Main\nPrint Documents.Count; added; \"added\"\nEnd Sub\n");
    Run();
    EXPECT_TRUE(shows(" 0  5 added")) << ConsoleText();  // what is typed there counts

    frame.Execute(Command::newMacro);
    typeText("Sub Main:End Sub");
    // The name has no extension, and the check below expects .orx to be added to it.
    user.fileToSave = QString::fromStdString(folder.Path("new"));
    Run();
    EXPECT_TRUE(std::filesystem::exists(folder.Path("new.orx")));
    // The answer for the file name is still "new", whose window from the run before is open.
    // Saving there would leave two windows for one file, so the user is told to close the first.
    frame.Execute(Command::newMacro);
    typeText("Sub Main:End Sub");
    Run();
    EXPECT_TRUE(user.messages.value(0).contains("new.orx' is open in another window. Close it first"));

    // Files ending with .orx are plain macros, so Interactive is an ordinary variable here and can
    // take 7.5. The next macro uses a type and an object of scripts in such a file and gets a
    // message about the extension instead.
    Open("own.orx", "Sub Main\nInteractive = 7.5\nPrint Interactive; \"of its own\"\nEnd Sub\n");
    Run();
    EXPECT_TRUE(shows(" 7.5 of its own")) << ConsoleText();  // words of scripts mean nothing here
    Open("wrong.orx", "Sub Main\nDim sales As ZuReport\nActiveDocument.Refresh\nEnd Sub\n");
    Run();
    EXPECT_TRUE(shows("name that ends with .spt")) << ConsoleText();
    Open("none.spt", "Sub Main\nActiveDocument.Refresh\nEnd Sub\n");
    Run();
    EXPECT_TRUE(shows("No document is open. Open one first")) << ConsoleText();
}

// Otherwise a script could use an answer here that it lacks in reporter.
TEST_F(DebuggingTest, ForgetsWhatAScriptHasSetWhenTheNextOneBegins) {
    frame.Execute(Command::console);
    Open("set.spt",
         "Sub Main\nPrint Variables.Count; Application.Commands(FILEPRINT).State; Documents.Add.Name\n"
         "Variables(\"Which?\") = 1\nApplication.Commands(FILEPRINT).State = Disabled\nEnd Sub\n");
    Run();
    // The second run has to print the same beginning as the first, although the first has set a
    // variable, disabled a command and added a document.
    Run();
    const std::string begun = " 0  1 Document1";
    // The first and the last place of the text differ only if it was printed at least twice. If it
    // is missing, both are npos, and the check fails as well.
    EXPECT_NE(ConsoleText().find(begun), ConsoleText().rfind(begun)) << ConsoleText();
}

TEST_F(DebuggingTest, StopsAtABreakpointStepsAndChangesAValue) {
    frame.Execute(Command::console);
    frame.Execute(Command::variables);
    Open("count.orx", counting);
    // Index 4 is the Print statement, which is row 5 in the status bar and in the list of calls.
    Editor().Pane().Select({{4, 0}, {4, 0}});
    pressKeys("F9");
    Run({[&] {
             EXPECT_EQ(CaretLine(), 5u);
             ConsoleText();  // what is printed leaves the editor's position alone
             EXPECT_EQ(findControl<QLabel>(frame, "caretPosition").text(), "Row: 5, Col: 1");
             EXPECT_EQ(findControl<QComboBox>(frame, "callStack").currentText(), "Main - count(5)");
             std::size_t line = lineWith(*Variables(), "s$: \"first\"");
             // The command below changes the variable on the selected line of the active window,
             // so the selection and the activation both come before it.
             Variables()->Pane().Select({{line, 0}, {line, 0}});
             frame.Activate(*Variables());
             // Scheduled first, since changeValue doesn't return until its dialog is closed.
             answerDialog("second");
             frame.Execute(Command::changeValue);
             lineWith(*Variables(), "s$: \"second\"");
             // The dialog had the focus. Until the main window is active again, the F10 below
             // might not reach the editor.
             frame.activateWindow();
             ASSERT_TRUE(QTest::qWaitForWindowActive(&frame));
             frame.Activate(*frame.Editors().front());
             pressKeys("F10");
         },
         [&] {
             EXPECT_EQ(CaretLine(), 6u);
             // The first press sets a breakpoint on the line of Next and the second takes it away,
             // so F5 runs on to Print with i at 2.
             pressKeys("F9");  // another one
             pressKeys("F9");
             pressKeys("F5");
         },
         [&] {
             lineWith(*Variables(), "i%: 2");
             frame.Activate(*Variables());
             // Puts the caret on the first line, the heading of Main. Return folds its variables
             // away, which turns the sign to +, and a second Return unfolds them again.
             Variables()->Pane().Select({});
             pressKeys("Return");
             lineWith(*Variables(), "+Main");
             pressKeys("Return");
             lineWith(*Variables(), "-Main");
             frame.Activate(*frame.Editors().front());
             // Removes the breakpoint on Print. Otherwise the macro would pause again at i = 3,
             // for which the list has no callback.
             frame.Execute(Command::toggleBreakpoint);
             pressKeys("F5");
         }});
    // The value was changed before Print ran for the first time, so even the line for 1 shows the
    // new text.
    EXPECT_NE(ConsoleText().find("1 second\n"), std::string::npos) << ConsoleText();
    EXPECT_NE(ConsoleText().find("3 second\n"), std::string::npos) << ConsoleText();
    EXPECT_TRUE(Editor().Pane().hasFocus());
}

TEST_F(DebuggingTest, TheLineWhereAMacroStandsStaysMarkedUntilItGoesOn) {
    TextEdit& pane = Open("count.orx", counting).Pane();
    // Taken before the run, as the measure for a line without any mark.
    const QColor usual = colourBehind(pane, 0);
    std::size_t first = 0;
    Run({[&] {
             // CaretLine counts from 1 and colourBehind from 0.
             first = CaretLine() - 1;
             // The pane is compared as a whole, with and without the breakpoint, so the test
             // doesn't depend on where or how the mark is drawn.
             const QImage before = pane.viewport()->grab().toImage();
             pressKeys("F9");
             EXPECT_NE(pane.viewport()->grab().toImage(), before) << "nobody sees the breakpoint";
             pressKeys("F9");
             pressKeys("Ctrl+Home");  // nothing is selected any more
             EXPECT_NE(colourBehind(pane, first), usual);
             frame.Execute(Command::stepInto);
         },
         [&] {
             EXPECT_EQ(colourBehind(pane, first), usual);
             EXPECT_NE(colourBehind(pane, CaretLine() - 1), usual);
         }},
        Command::stepInto);
    // All seven lines are back to the usual colour once the macro has ended, so no mark is left
    // behind.
    for (std::size_t line = 0; line < 7; line++) EXPECT_EQ(colourBehind(pane, line), usual);
}

TEST_F(DebuggingTest, TheLineWhereAMacroStandsStaysInSightAsItsWindowChangesUnlessTheUserScrollsItAway) {
    std::string lines;
    for (int line = 0; line < 100; line++) lines += "x = x + 1\n";
    TextEdit& pane = Open("long.orx", "Sub Main\n" + lines + "Stop\n" + lines + "End Sub\n").Pane();
    constexpr std::size_t stop = 101;
    auto isShown = [&](std::size_t line) {
        // Lets pending layout and scrolling happen before anything is measured. The visible region
        // leaves out what other widgets cover, which the plain rectangle of the viewport would
        // not.
        QCoreApplication::processEvents();
        return pane.viewport()->visibleRegion().contains(pane.RectangleAt({line, 0}).center());
    };
    auto resize = [&](int height) { frame.resize(frame.width(), height); };
    // The changes add up, since none is undone before the next: the windows are tiled with the
    // console and the variables already open, for instance.
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"console", [&] { frame.Execute(Command::console); }},
        {"variables", [&] { frame.Execute(Command::variables); }},
        {"tile", [&] { frame.Execute(Command::tile); }},
        {"cascade", [&] { frame.Execute(Command::cascade); }},
        {"arrange", [&] { frame.Execute(Command::arrange); }},
        {"large letters", [&] { pane.setFont(QFont(pane.font().family(), 20)); }}};
    Run({[&] {
        pane.verticalScrollBar()->setValue(int(stop + 3) -
                                           pane.viewport()->height() / pane.CaretRectangle().height());
        for (const auto& [name, change] : changes) {
            change();
            EXPECT_TRUE(isShown(stop - 1) && isShown(stop) && isShown(stop + 1)) << name;
        }
        pane.verticalScrollBar()->setValue(0);
        resize(600);
        EXPECT_TRUE(isShown(0));
    }});
}

TEST_F(DebuggingTest, TheLineThatWaitsForItsUserIsBroughtIntoSight) {
    std::string lines;
    for (int line = 0; line < 100; line++) lines += "' a line\n";
    TextEdit& pane =
        Open("far.orx", "Sub Main\nAsk\nEnd Sub\n" + lines + "Sub Ask\nMsgBox \"?\"\nEnd Sub\n").Pane();
    constexpr std::size_t question = 104;
    // A limit for the polling. With a look every 10 ms the box is answered after about five
    // seconds at the latest, so a line that isn't shown gives a failed check and not a test that
    // hangs.
    constexpr int mostLooks = 500;
    int looks = 0;
    QTimer user;
    QObject::connect(&user, &QTimer::timeout, &user, [&] {
        const QWidget* box = openDialogOfMacro();
        if (!box || !box->isVisible()) return;
        const bool isShown = pane.viewport()->rect().contains(pane.RectangleAt({question, 0}));
        // Looks are counted only while the line is out of sight, because || skips the right side
        // otherwise. The box is closed in both cases, as the macro can't go on while it is open.
        if (isShown || ++looks > mostLooks) QTest::keyClick(box->windowHandle(), Qt::Key_Return);
    });
    user.start(10);
    // The run pauses at Ask. Stepping over it opens the box while no line of Ask is being stepped
    // through, so the view has to move on account of the waiting alone.
    Run({[&] { frame.Execute(Command::stepOver); }, [&] { frame.Execute(Command::run); }}, Command::stepInto);
    EXPECT_LE(looks, mostLooks);
}

TEST_F(DebuggingTest, ShowsTheFirstErrorWhereverItsFileStands) {
    folder.Write("closed.inc", "Sub Wrong\nx = \nEnd Sub\n");
    Open("opened.inc", "\nConst rate = \n");
    Open("rates.orx", "'$Include: 'opened.inc'\n'$Include: 'closed.inc'\nSub Main\nEnd Sub\n");
    Run();
    EXPECT_EQ(fileNameOf(Editor().Document().GetPath()), "opened.inc");
    EXPECT_EQ(CaretLine(), 2u);
}

TEST_F(DebuggingTest, StepsThroughTheLinesOfAnIncludedFile) {
    frame.Execute(Command::console);
    folder.Write("greet.inc",
                 "' Greetings\n\nSub Greet(who As String)\nPrint \"Hello\"\nPrint who\nEnd Sub\n");
    Open("greet.orx", "'$Include: 'greet.inc'\nSub Main\nGreet \"Ann\"\nGreet \"Bob\"\nEnd Sub\n");
    // Joins file, caret line and topmost call into one text, so one comparison shows whether the
    // three agree, as in "greet.orx:4 Main - greet(4)".
    auto place = [&] {
        const QString call = findControl<QComboBox>(frame, "callStack").currentText();
        return fileNameOf(Editor().Document().GetPath()) + ':' + std::to_string(CaretLine()) + ' ' +
               call.toStdString();
    };
    // Index 3 is the call with "Bob", so the call with "Ann" has run by the time of the first
    // pause.
    Editor().Pane().Select({{3, 0}, {3, 0}});
    pressKeys("F9");
    Run({[&] {
             EXPECT_EQ(place(), "greet.orx:4 Main - greet(4)");
             frame.Execute(Command::stepInto);
         },
         [&] {
             EXPECT_EQ(place(), "greet.inc:4 Greet - greet.inc(4)");
             // The window used longest ago is last in the list, which is greet.orx here. Its line
             // must not stay selected while the macro stands in greet.inc.
             EXPECT_TRUE(frame.Editors().back()->Pane().Text().Selection().IsEmpty())
                 << "as if it stood there";
             frame.Execute(Command::stepOver);
         },
         [&] {
             EXPECT_EQ(place(), "greet.inc:5 Greet - greet.inc(5)");
             const MacroDocument& shown = Editor().Document();
             // The variable is looked up by file and line, so this checks that a place in an
             // included file leads to the procedure running there.
             EXPECT_TRUE(findVariable(frame.Host(), shown.GetPath(), shown.CaretLine(), "who"));
             // Both keys are refused in an included file with advice to write Stop, and the macro
             // has to stay paused.
             for (const char* key : {"F9", "F7"}) {  // F7 would run to the end
                 pressKeys(key);
                 EXPECT_TRUE(frame.statusBar()->currentMessage().endsWith("Write Stop there.")) << key;
                 EXPECT_EQ(frame.Host().GetRunState(), RunState::paused);
             }
             EXPECT_TRUE(shown.BreakpointMarks().empty()) << "those of greet.orx";
             frame.Execute(Command::run);
         }});
    EXPECT_TRUE(ConsoleText().ends_with("Bob\n")) << ConsoleText();
}

TEST_F(DebuggingTest, DoesNotRunWithoutChangesThatWentIntoAnotherFile) {
    frame.Execute(Command::console);
    folder.Write("soil.inc", "' \u2192\nConst soil = 10\n");  // no macro can hold the arrow
    Open("compost.orx", "'$Include: 'soil.inc'\nSub Main\nPrint soil\nEnd Sub\n");
    frame.OpenFile(QString::fromStdString(folder.Path("soil.inc")));
    // Leaves the included file with unsaved changes, which the run has to save before it can use
    // them.
    typeText("' ");
    // The answer sends the changes into another file. The Include line still names soil.inc, which
    // lacks them, so running now would use text that differs from what the user sees.
    user.fileToSave = QString::fromStdString(folder.Path("soil 2.inc"));
    frame.OpenFile(QString::fromStdString(folder.Path("compost.orx")));
    Run();
    ASSERT_FALSE(user.messages.empty());
    EXPECT_TRUE(user.messages.back().contains("soil 2.inc")) << user.messages.back().toStdString();
    EXPECT_EQ(ConsoleText().find("10"), std::string::npos) << ConsoleText();
    // The macro has to be in front again for the second run. By then the changes have their own
    // file, nothing stands in the way, and 10 is printed.
    frame.OpenFile(QString::fromStdString(folder.Path("compost.orx")));
    Run();
    EXPECT_NE(ConsoleText().find("10"), std::string::npos) << ConsoleText();
}

TEST_F(DebuggingTest, ShowsAModuleAsItRunsUntilItHasEndedWhenItsFileChanges) {
    folder.Write("part.orx", "Sub Tell\nPrint 1\nEnd Sub\n");
    Open("v.orx", "Declare Sub Tell BasicLib \"part\" ()\nSub Main\nTell\nEnd Sub\n");
    auto line = [&](std::size_t number) { return Editor().Pane().Text().Lines()[number].text; };
    Run({[&] {
             // The file changes while the macro is paused in v.orx, before the step into the
             // module. The module runs as it was when the run began, so its old text has to be
             // shown, or the line numbers would point to the wrong statements.
             folder.Write("part.orx", "Rem new\nRem new\nSub Tell\nPrint 1\nEnd Sub\n");
             frame.Execute(Command::stepInto);
         },
         [&] { EXPECT_EQ(line(CaretLine() - 1), "Print 1"); }},
        Command::stepInto);
    EXPECT_EQ(fileNameOf(Editor().Document().GetPath()), "part.orx");
    // After the end the window shows the file as it now is on disk.
    EXPECT_EQ(line(0), "Rem new");
}

TEST_F(DebuggingTest, ShowsTheLineThatShowsADialogWhenItsFunctionWasSteppedThrough) {
    TextEdit& pane =
        Open("box.orx", R"(Function Serve(control As String, action As Integer, value As Long) As Integer
End Function
Sub Main
Begin Dialog Test 200, 100, "Test", .Serve
OKButton 5, 45, 40, 14
End Dialog
Dim answers As Test
Print Dialog(answers)
End Sub
)")
            .Pane();
    const QColor usual = colourBehind(pane, 0);
    // A reference to the living list of calls, which the timer below reads anew at each look.
    const auto& place = findControl<QComboBox>(frame, "callStack");
    constexpr int mostLooks = 500;
    int looks = 0;
    QTimer user, debugger;
    QObject::connect(&user, &QTimer::timeout, &user, [&] {
        const QWidget* dialog = openDialogOfMacro();
        if (!dialog || !dialog->isVisible()) return;
        const bool isShown = place.currentText() == "Main - box(8)" && colourBehind(pane, 7) != usual;
        if (isShown || ++looks > mostLooks) QTest::keyClick(dialog->windowHandle(), Qt::Key_Return);
    });
    user.start(10);
    // Steps on at every pause, so the function called by the dialog is gone through line by line
    // without a fixed number of steps.
    QObject::connect(&debugger, &QTimer::timeout, &debugger, [&] {
        if (frame.Host().GetRunState() == RunState::paused) frame.Execute(Command::stepInto);
    });
    debugger.start(1);
    // Returns when the macro has ended, so both timers do their work inside this call.
    frame.Execute(Command::stepInto);
    EXPECT_LE(looks, mostLooks) << place.currentText().toStdString();
}

TEST_F(DebuggingTest, LongStatementsAreSeenFromTheirBeginning) {
    Open("wide.orx", "Sub Main\nx$ = \"" + std::string(300, 'x') + "\"\nEnd Sub\n");
    // The caret far to the right scrolls the pane sideways, which the check of the bar confirms.
    // The pause on the same line has to scroll it back to the beginning.
    Editor().Pane().Select({{1, 300}, {1, 300}});
    const QScrollBar& bar = *Editor().Pane().horizontalScrollBar();
    EXPECT_GT(bar.value(), 0);
    Run({[&] { EXPECT_EQ(bar.value(), 0); }}, Command::stepInto);
}

TEST_F(DebuggingTest, ChangedValuesKeepTheirLineEnds) {
    // QPlainTextEdit gives its text back with \n alone, so the dialog itself has to restore \r\n
    // and \r when the value wasn't edited.
    for (const char* value : {"a\nb", "a\r\nb\r\n", "a\rb"})
        EXPECT_EQ(ChangeValueDialog(nullptr, "s", value).Value(), value);
}

TEST_F(DebuggingTest, ChangedValuesHoldNoCharactersThatMacrosLack) {
    ChangeValueDialog dialog(nullptr, "s", "first");
    findControl<QPlainTextEdit>(dialog, "value").insertPlainText(QString("caf\u00e9 ") + QChar(0x3a9));
    std::vector<std::string> taken;
    // Refuses the first value and takes the second. A refusal has to keep the dialog from being
    // accepted and leave its text as it is, so both attempts deliver the same value.
    dialog.take = [&](const std::string& text) {
        taken.push_back(text);
        return taken.size() > 1;
    };
    dialog.accept();
    EXPECT_NE(dialog.result(), QDialog::Accepted) << "the variable can't have it";
    dialog.accept();
    EXPECT_EQ(dialog.result(), QDialog::Accepted);
    // The letter with the accent becomes the single byte E9. The omega has no place in the macros'
    // character set and turns into a question mark.
    EXPECT_EQ(taken, std::vector<std::string>(2, "caf\xe9 ?"));

    // Greek letters that were in the value from the start have to survive, although the same kind
    // of letter becomes a question mark when typed.
    ChangeValueDialog folder(nullptr, "s", "/\u0395\u03b9");  // that a macro has found
    // Everything is selected at first. Moving to the end drops the selection, so that the text
    // below is added and doesn't replace the path.
    findControl<QPlainTextEdit>(folder, "value").moveCursor(QTextCursor::End);
    findControl<QPlainTextEdit>(folder, "value").insertPlainText("/x");
    folder.take = [&](const std::string& text) { return platform::toUtf8(text) == "/\u0395\u03b9/x"; };
    folder.accept();
    EXPECT_EQ(folder.result(), QDialog::Accepted);
}

TEST_F(DebuggingTest, AnErrorPausesAndTheMacroGoesOnBehindIt) {
    frame.Execute(Command::console);
    Open("error.orx", "Sub Main\nDim i As Integer\ni = 0\ni = 1 / i\nPrint \"behind\"\nEnd Sub\n");
    Run({[&] {
        EXPECT_EQ(CaretLine(), 4u);
        const QString error = frame.statusBar()->currentMessage();
        EXPECT_TRUE(error.contains("zero")) << error.toStdString();
        // The main window shows status tips in its status bar, and an empty tip clears it. Neither
        // may push out the message about the error while the macro is paused.
        for (const char* tip : {"Find Next", ""}) {  // as the mouse passes over a button
            QStatusTipEvent shown(tip);
            QApplication::sendEvent(&frame, &shown);
        }
        EXPECT_EQ(frame.statusBar()->currentMessage(), error);
        // Goes on with the statement after the one that failed.
        frame.Execute(Command::run);
    }});
    EXPECT_NE(ConsoleText().find("behind\n"), std::string::npos) << ConsoleText();
    typeText("x");  // the line of the pause was selected
    // The letter was put before the statement and replaced none of it, so the selection was gone
    // once the run had ended.
    EXPECT_EQ(Editor().Pane().Text().Lines()[3].text, "xi = 1 / i");
}

TEST_F(DebuggingTest, VariablesStayWhereTheUserHasScrolledThem) {
    frame.Execute(Command::variables);
    std::string used;
    // A hundred variables make the list longer than its pane, so that it can be scrolled to 30 at
    // all.
    for (int number = 0; number < 100; number++) used += "v" + std::to_string(number) + " = 1\n";
    Open("many.orx", "Sub Part\nPrint 1\nEnd Sub\nSub Main\nPart\nPrint 2\n" + used + "End Sub\n");
    QScrollBar& bar = *Variables()->Pane().verticalScrollBar();
    constexpr int place = 30;
    auto step = [&] { frame.Execute(Command::stepInto); };
    Run({[&] {
             bar.setValue(place);
             step();
         },
         [&] {
             EXPECT_EQ(CaretLine(), 2u);
             // The procedure just entered has its own list, which begins at the top. Two more
             // steps lead back to Main, whose list has to return to 30.
             EXPECT_EQ(bar.value(), 0) << "those of the called procedure";
             step();
         },
         step, [&] { EXPECT_EQ(bar.value(), place); }},
        Command::stepInto);
}

TEST_F(DebuggingTest, ShowsNoOldVariablesWhileTheMacroWaitsForItsUser) {
    frame.Execute(Command::variables);
    const TextLines& shown = Variables()->Pane().Text().Lines();
    constexpr int mostLooks = 500;
    int looks = 0;
    // Answers the box as soon as the pane is empty, or after the last look, so old values that
    // stay on show lead to a failed check below.
    auto answerOnceCleared = [&] {
        const QWidget* box = openDialogOfMacro();
        if (!box || !box->isVisible()) return;
        const bool isCleared = shown.TextIn({{}, shown.End()}, "").empty();
        if (isCleared || ++looks > mostLooks) QTest::keyClick(box->windowHandle(), Qt::Key_Return);
    };
    QTimer user;
    QObject::connect(&user, &QTimer::timeout, &user, answerOnceCleared);
    user.start(10);
    // Ask is called twice: one box appears during a step and the other during a run to the end,
    // and the variables must be cleared for both.
    Open("ask.orx", "Sub Ask\nMsgBox \"?\"\nEnd Sub\nSub Main\nx = 1\nAsk\nAsk\nEnd Sub\n");
    auto goOnWith = [&](Command command) {
        // Checks that x is listed again at each new pause, after the pane was emptied for the box.
        lineWith(*Variables(), "x: 1");
        frame.Execute(command);
    };
    Run({[&] { frame.Execute(Command::stepOver); }, [&] { goOnWith(Command::stepOver); },
         [&] { goOnWith(Command::run); }},
        Command::stepInto);
    EXPECT_LE(looks, mostLooks);
}

TEST_F(DebuggingTest, ShowsTheVariableUnderTheMouse) {
    Open("count.orx", counting);
    Editor().Pane().Select({{3, 0}, {3, 0}});
    QStringList shown;
    Run({[&] { frame.Execute(Command::stepInto); }, [&] { frame.Execute(Command::stepInto); },
         [&] {
             // Scheduled before the signal, since the menu may keep control until it is closed.
             // Its texts are copied first and checked after the run.
             QTimer::singleShot(20, [&] {
                 auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
                 ASSERT_TRUE(menu);
                 for (QAction* action : menu->actions()) shown << action->text();
                 menu->close();
             });
             // Sends the pane's signal directly, with the word and its position, so the test needs
             // no exact mouse coordinates.
             Q_EMIT Editor().Pane().wordClicked("s", {2, 0}, frame.pos());
         }},
        Command::stepInto);
    EXPECT_TRUE(shown.join('\n').contains("first")) << shown.join('\n').toStdString();
}

TEST_F(DebuggingTest, AnEndlessMacroEndsWithTwoPressesOfEscape) {
    Open("endless.orx", endless);
    // The first Esc comes while the loop is running and pauses it. The second one, in the callback
    // below, ends it.
    WhileRunning([&] { pressKeys("Esc"); });
    Run({[&] {
        Editor().Pane().Select({});
        pressKeys("Ctrl+C");  // copies nothing, and isn't Esc
        EXPECT_EQ(frame.Host().GetRunState(), RunState::paused);
        pressKeys("Esc");
    }});
    EXPECT_EQ(frame.Host().GetRunState(), RunState::editing);
    EXPECT_TRUE(Editor().Pane().hasFocus());
}

TEST_F(DebuggingTest, SaysWhyANewMacroCantBeTypedWhileAnotherRuns) {
    Open("endless.orx", "Sub Main\nDo\nLoop\nEnd Sub\n");
    QString said;
    WhileRunning([&] {
        frame.Execute(Command::newMacro);
        typeText("x");
        // Read before the macro is stopped, since that may put another message there.
        said = frame.statusBar()->currentMessage();
        frame.Execute(Command::stop);
    });
    frame.Execute(Command::run);
    EXPECT_EQ(said, "No macro can be changed while one runs. Stop it first.");
}

TEST_F(DebuggingTest, TwoPressesOfEscapeEndMacrosThatWaitForOthers) {
    // Each macro hangs in one statement: a copy from a source without an end, a pipe that nobody
    // reads, and a table to be created while the other connection has the database locked. Esc
    // must work although no further statement is reached.
    const std::pair<const char*, const char*> waiting[] = {
        {"copy.orx", "FileCopy \"/dev/zero\", \"/dev/null\"\n"},
        {"reader.orx", "Open \"pipe\" For Output As #1\n"},
        {"database.orx",
         "Dim mine As Long, yours As Long, i As Integer\n"
         "mine = SQLOpen(\"DRIVER=SQLite3;DATABASE=locked.db\")\n"
         "i = SQLExecQuery(mine, \"BEGIN EXCLUSIVE\")\n"
         "yours = SQLOpen(\"DRIVER=SQLite3;DATABASE=locked.db\")\n"
         "i = SQLExecQuery(yours, \"CREATE TABLE t (a)\")\n"},
    };
    // Opening a pipe for writing blocks until somebody opens it for reading, which nobody does
    // here.
    ASSERT_EQ(mkfifo("pipe", 0600), 0);
    frame.Execute(Command::console);
    for (const auto& [name, statements] : waiting) {
        SCOPED_TRACE(name);
        Open(name, std::string("Sub Main\n") + statements + "End Sub\n");
        WhileRunning([] {
            pressKeys("Esc");
            pressKeys("Esc");
        });
        frame.Execute(Command::run);
        EXPECT_EQ(frame.Host().GetRunState(), RunState::editing);
        // The line with the macro's name is still the last in the console, so nothing was printed
        // behind it.
        EXPECT_TRUE(ConsoleText().ends_with(std::string(name) + "\n")) << ConsoleText();
    }

    // What a macro left open keeps nobody from the database.
    Open("next.orx",
         "Sub Main\n"
         "Dim database As Long\n"
         "database = SQLOpen(\"DRIVER=SQLite3;DATABASE=locked.db;Timeout=1\")\n"
         "Print SQLExecQuery(database, \"CREATE TABLE t (a)\")\n"
         "End Sub\n");
    frame.Execute(Command::run);
    EXPECT_TRUE(ConsoleText().ends_with("\n 0 \n")) << ConsoleText();
}

TEST_F(DebuggingTest, EscapeLeavesTheListOfCallsAndNotTheMacro) {
    Open("count.orx", counting);
    Run({[&] {
            auto& calls = findControl<QComboBox>(frame, "callStack");
            // While the list is open, Esc belongs to it. The macro is paused, so an Esc that got
            // through would end it.
            calls.showPopup();
            pressKeys("Esc");
            EXPECT_FALSE(calls.view()->isVisible());
            EXPECT_EQ(frame.Host().GetRunState(), RunState::paused);
        }},
        Command::stepInto);
}

TEST_F(DebuggingTest, PausesOfADialogFunctionChangeNothingThatItHears) {
    Open("dialog.orx", R"(Function Serve(control As String, action As Integer, value As Long) As Integer
If action <> 5 Then Print control; action; value
End Function
Sub Main
Begin Dialog Test 200, 100, "Test", .Serve
TextBox 5, 5, 80, 12, .first
TextBox 5, 25, 80, 12, .second
OKButton 5, 45, 40, 14, .fine
End Dialog
Dim answers As Test
Print Dialog(answers)
End Sub
)");
    // Compiles before the console opens, so the run that is recorded and the one compared with it
    // both start with a compiled macro.
    frame.Execute(Command::compile);
    frame.Execute(Command::console);
    QTimer user, debugger;
    QObject::connect(&user, &QTimer::timeout, &user, [&] {
        const QWidget* dialog = openDialogOfMacro();
        if (dialog && dialog->isVisible()) QTest::keyClick(dialog->windowHandle(), Qt::Key_Return);
    });
    user.start(300);  // behind all that comes without him
    frame.Execute(Command::run);
    // What the function prints in a run without pauses, as the measure for the second run.
    std::string heard = ConsoleText();

    // The first command closes the console and the second opens a new one, so the second run
    // starts with empty text.
    frame.Execute(Command::console);
    frame.Execute(Command::console);
    // Index 1 is the first statement of Serve, so every call that the dialog makes to it pauses.
    Editor().Pane().Select({{1, 0}, {1, 0}});
    pressKeys("F9");
    int steps = 0;
    QObject::connect(&debugger, &QTimer::timeout, &debugger, [&] {
        if (frame.Host().GetRunState() != RunState::paused) return;
        steps++;
        pressKeys("F8");
    });
    debugger.start(1);
    frame.Execute(Command::run);
    // Makes sure that the second run really was interrupted many times. Without pauses the equal
    // output would prove nothing.
    EXPECT_GT(steps, 6);
    EXPECT_EQ(ConsoleText(), heard);
}

TEST_F(DebuggingTest, CtrlBreakPausesMacrosThatAlwaysShowADialog) {
    constexpr const char* boxes = "Sub Main\nDo\nMsgBox \"again\"\nLoop\nEnd Sub\n";
    // Here it isn't the dialog that repeats: its function loops for as long as the action is 2, so
    // the macro is busy while the dialog is still open.
    constexpr const char* busyFunction =
        "Function Serve(c$, action%, v&) As Integer\nDo While action% = 2\nLoop\nEnd Function\n"
        "Sub Main\nBegin Dialog T 200, 100, \"\", .Serve\nOKButton 5, 5, 40, 14\nEnd Dialog\n"
        "Dim d As T\nx = Dialog(d)\nEnd Sub\n";
    for (const char* macro : {boxes, busyFunction}) {
        Open("dialogs.orx", macro);
        bool wasAnswered = false;
        QTimer user;
        QObject::connect(&user, &QTimer::timeout, &user, [&] {
            const QWidget* dialog = openDialogOfMacro();
            if (!dialog || !dialog->isVisible()) return;
            QWindow* window = dialog->windowHandle();
            // The first visible dialog gets just Return, which starts the repetition or the busy
            // loop. From the next look on, Ctrl+Break goes ahead of Return and has to pause the
            // macro.
            if (std::exchange(wasAnswered, true)) QTest::keyClick(window, Qt::Key_Pause, Qt::ControlModifier);
            QTest::keyClick(window, Qt::Key_Return);
        });
        user.start(5);
        Run({[&] {
            // Stops the key presses first, so that none arrives while the macro is being ended.
            user.stop();
            frame.Execute(Command::stop);
        }});
        // The second macro uses the same file name, so the window of the first has to go before
        // Open writes it anew.
        frame.CloseWindow(Editor());
    }
}

TEST_F(DebuggingTest, ClosingDuringAnEndlessMacroEndsItAndAsksAboutChanges) {
    Open("changed.orx", "text\n");
    typeText("x");
    Open("endless.orx", endless);
    // Closing ends the macro and then asks about changed.orx. The answer cancel keeps the frame
    // and both editors open, but the macro stays ended, so it can be run again below.
    user.saveAnswer = SaveAnswer::cancel;
    WhileRunning([&] { frame.close(); });
    Run();
    // The question may come after Run has returned, so it is waited for.
    ASSERT_TRUE(QTest::qWaitFor([&] { return user.askedToSave.size() == 1; }));
    EXPECT_TRUE(frame.isVisible());
    EXPECT_EQ(frame.Editors().size(), 2u);

    user.saveAnswer = SaveAnswer::discard;
    WhileRunning([&] { frame.close(); });
    Run();
    ASSERT_TRUE(QTest::qWaitFor([&] { return bool(!frame.isVisible()); }));
}

TEST_F(DebuggingTest, WindowsMayCloseWhileAMacroIsPaused) {
    frame.Execute(Command::console);
    frame.Execute(Command::variables);
    Open("other.orx", "text\n");
    Open("count.orx", counting);
    Run({[&] {
             // Both windows are open, so these commands close them. The editors follow, and the
             // next callback finds the macro still paused.
             frame.Execute(Command::console);
             frame.Execute(Command::variables);
             for (MacroWindow* editor : frame.Editors()) frame.CloseWindow(*editor);
             frame.Execute(Command::closeAll);
         },
         [&] {
             EXPECT_FALSE(frame.Console() || Variables());
             // The variables can be shown again during the pause, and the step below works
             // although the editor of the macro was closed.
             frame.Execute(Command::variables);
             EXPECT_TRUE(Variables());
             frame.Execute(Command::stepInto);
         },
         [&] {
             // Closing during a pause needs the user's consent. A refusal leaves the macro paused,
             // and consent closes the frame.
             user.agrees = false;
             frame.close();
             EXPECT_EQ(user.confirmed.size(), 1);
             EXPECT_EQ(frame.Host().GetRunState(), RunState::paused);
             user.agrees = true;
             frame.close();
         }},
        Command::stepInto);
    ASSERT_TRUE(QTest::qWaitFor([&] { return bool(!frame.isVisible()); }));
}

TEST_F(DebuggingTest, FilesThatChangeDuringARunAreShownBehindIt) {
    MacroWindow& written = Open("written.orx", "old");
    auto text = [&] { return written.Pane().Text().Lines()[0].text; };
    Open("writer.orx",
         "Sub Main\nOpen \"written.orx\" For Output As #1\nPrint #1, \"new\"\nClose #1\nStop\nEnd Sub\n");
    Run({[&] {
        // The file on disk is new by now, as Stop comes behind Close, but the window keeps the old
        // text until the run has ended.
        EXPECT_EQ(text(), "old");
        frame.Execute(Command::run);
    }});
    EXPECT_EQ(text(), "new");
    // The text was read from the file and not typed, so the window must not ask to be saved.
    EXPECT_FALSE(written.isWindowModified());
}

TEST_F(DebuggingTest, RunsAndSavesMacrosInFoldersThatTheyCantSpell) {
    frame.Execute(Command::console);
    folder.Write("Ksi\u0119gi/three.orx", "Function Three() As Integer\nThree = 3\nEnd Function\n");
    // The empty first line leaves room for the text typed below. The Declare names three.orb while
    // just the source three.orx was written, so the run has to find its way from one to the other.
    MacroWindow& editor = Open("Ksi\u0119gi/main.orx",
                               "\nDeclare Function Three BasicLib \"three.orb\" () As Integer\n"
                               "Sub Main\nPrint Three()\nEnd Sub\n");
    typeText("' changed");
    Run();
    EXPECT_TRUE(ConsoleText().ends_with("\n 3 \n")) << ConsoleText();
    EXPECT_TRUE(folder.Read("Ksi\u0119gi/main.orx").starts_with("' changed"));
    EXPECT_TRUE(editor.windowTitle().contains("Ksi\u0119gi/main.orx")) << editor.windowTitle().toStdString();

    // The two names differ in one letter that macros can't hold. Written with a substitute they
    // would be the same, and saving one could overwrite the other.
    folder.Write("Ksi\u0105ga.orx", "' another macro\n");
    user.fileToSave = QString::fromStdString(folder.Path("Ksi\u0119ga"));
    frame.Execute(Command::saveAs);
    // No message appeared, so the file of the similar name wasn't taken for the target.
    EXPECT_EQ(user.messages.join('\n'), "");
    EXPECT_TRUE(editor.windowTitle().contains("/Ksi\u0119ga.orx"));
    EXPECT_TRUE(folder.Read("Ksi\u0119ga.orx").starts_with("' changed"));
    EXPECT_EQ(folder.Read("Ksi\u0105ga.orx"), "' another macro\n");
}

TEST_F(DebuggingTest, TellsMacrosApartWhoseLettersTheyLack) {
    frame.Execute(Command::console);
    const std::string place = "\u0388\u03b3\u03b3\u03c1\u03b1\u03c6\u03b1/",
                      other = "\u0395\u03b9\u03ba\u03cc\u03bd\u03b5\u03c2/",
                      plan = "\u043f\u043b\u0430\u043d.orx", test = "\u0442\u0435\u0441\u0442.orx";
    folder.Write(other + plan, "' of another folder\n");
    MacroWindow& editor = Open(place + test,
                               "Sub Main\nOpen CurDir$ & \"/said.txt\" For Output As 1\n"
                               "Print #1, \"here\"\ns$ = CurDir$\nPrint s$\nEnd Sub\n");
    folder.Write(place + plan, "' another macro\n");
    typeText("' changed");
    pressKeys("Return");
    frame.Execute(Command::save);
    EXPECT_TRUE(folder.Read(place + test).starts_with("' changed")) << user.messages.join('\n').toStdString();
    // The typed line has moved the others down by one, so index 5 is Print s$, and s$ already has
    // its value at the pause.
    Editor().Pane().Select({{5, 0}, {5, 0}});
    pressKeys("F9");
    frame.Execute(Command::variables);
    Run({[&] {
        // The macro sees its folder as question marks, yet the file it opens with that very path
        // has to land in the real folder, which is checked after the run.
        lineWith(*Variables(), "/???????\"");
        frame.Execute(Command::run);
    }});
    EXPECT_EQ(folder.Read(place + "said.txt"), "here\r\n") << ConsoleText();
    EXPECT_TRUE(ConsoleText().ends_with("/???????\n")) << ConsoleText();
    EXPECT_TRUE(editor.windowTitle().contains(QString::fromStdString(place + test)));

    frame.OpenFile(QString::fromStdString(folder.Path(place + plan)));
    EXPECT_EQ(Editor().Pane().Text().Lines()[0].text, "' another macro");
    EXPECT_EQ(folder.Read(place + plan), "' another macro\n");
    // Counts the macros in the folder. A third one would mean that something had been saved under
    // a substitute name.
    std::size_t count = 0;
    for (const auto& entry : std::filesystem::directory_iterator(folder.Path(place)))
        count += entry.path().extension() == ".orx";
    EXPECT_EQ(count, 2u);
}

TEST_F(DebuggingTest, TheConsoleKeepsUpWithAMacroThatPrintsMuch) {
    frame.Execute(Command::console);
    Open("much.orx", "Sub Main\nDim i As Long\nFor i = 1 To 100000\nPrint i\nNext\nEnd Sub\n");
    QElapsedTimer clock;
    clock.start();
    Run();
    EXPECT_NE(ConsoleText().find(" 100000 \n"), std::string::npos);
    EXPECT_LT(clock.elapsed(), 20000);  // two seconds on an idle machine without sanitizers
}

TEST_F(DebuggingTest, TheConsoleForgetsWhatIsOldestBeforeItFillsTheMemory) {
    frame.Execute(Command::console);
    // Prints 6000 lines of more than 30000 characters, over 180 million in all, which is beyond
    // the limit of 150 million checked below. The oldest lines have to go, and the last one must
    // remain.
    Open("long.orx",
         "Sub Main\nDim i As Integer\nFor i = 1 To 6000\nPrint i; String(30000, \"x\")\nNext\nEnd Sub\n");
    Run();
    const TextLines& lines = frame.Console()->Pane().Text().Lines();
    // The text ends with a line break, so the last line is empty and the one before it is wanted.
    // The count is tested first because it is unsigned and subtracting 2 could wrap around.
    auto hasLast = [&] { return lines.Count() > 1 && lines[lines.Count() - 2].text.starts_with(" 6000 x"); };
    EXPECT_TRUE(QTest::qWaitFor(hasLast));
    EXPECT_LT(lines.Length(), 150'000'000u);
}

}  // namespace

TEST_F(DebuggingTest, TheMacroThatRanIsInFrontAtItsEnd) {
    MacroWindow& first = Open("first.orx", "Sub Main\nPrint 1\nPrint 2\nEnd Sub\n");
    Open("second.orx", "b\n");
    Open("third.orx", "c\n");
    frame.Activate(first);
    frame.Execute(Command::variables);
    first.Document().MarkBreakpoint(2, true);
    // The order before the runs. Neither running nor pausing may change it, although the variables
    // window is active at the start and at the pause.
    const std::vector<MacroWindow*> lastUsedFirst = frame.Editors();
    // The second round starts from the state that the first has left, so a window that ends up in
    // the wrong place shows at the latest here.
    for (int time = 0; time < 2; time++) {
        frame.Activate(*Variables());  // from there, the macro in front runs again
        Run({[&] {
            frame.Activate(*Variables());
            frame.Execute(Command::run);
        }});
        EXPECT_EQ(frame.ActiveWindow(), &first);
        EXPECT_EQ(frame.focusWidget(), &first.Pane());
        EXPECT_EQ(frame.Editors(), lastUsedFirst);
    }
}

TEST_F(DebuggingTest, ALoopOfMessageBoxesCanBeStopped) {
    Open("boxes.orx", "Sub Main\nDo\nMsgBox \"again\"\nLoop\nEnd Sub\n");
    QTimer user;
    bool isStopped = false;
    QObject::connect(&user, &QTimer::timeout, &user, [&] {
        if (MacroDialog::Opened().empty() || !MacroDialog::Opened().back()->isVisible()) return;
        EXPECT_FALSE(QApplication::activeModalWidget());  // which would keep the mouse from the button
        // The first visible box triggers the stop, which has to work while it is open. If a box is
        // still there at a later tick, Return closes it, so that the run can end.
        if (!std::exchange(isStopped, true)) return frame.Execute(Command::stop);
        QTest::keyClick(MacroDialog::Opened().back()->windowHandle(), Qt::Key_Return);
    });
    user.start(20);
    Run();
    EXPECT_TRUE(isStopped);
    EXPECT_EQ(frame.Host().GetRunState(), RunState::editing);
}
