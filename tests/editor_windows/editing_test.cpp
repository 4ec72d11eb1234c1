/*
 * Drives a real main frame with typed keys, commands, mouse events and dialogs, then checks the
 * text, the files on disk, the titles, the status bar and the run state. Open writes a file into
 * the temporary folder, opens it and returns the window in front, so a test mostly works on the
 * macro that it opened last. Keys go to whatever has the focus, which makes the order of opening,
 * activating and typing part of a test. Questions of the editor are answered from the fields of
 * user, so these have to be set before the step that asks.
 */
#include <QAccessible>
#include <QAction>
#include <QApplication>
#include <QClipboard>
#include <QDialog>
#include <QDropEvent>
#include <QElapsedTimer>
#include <QLabel>
#include <QLineEdit>
#include <QMdiSubWindow>
#include <QMimeData>
#include <QMouseEvent>
#include <QPointer>
#include <QPushButton>
#include <QScrollBar>
#include <QStatusBar>

#include "editor_windows/editor_fixture.h"
#include "platform/recent_files.h"
#include "windows_tools/find_control.h"
#include "windows_tools/keys.h"
#include "windows_tools/window_check.h"

namespace {

using EditingTest = EditorTest;

TEST_F(EditingTest, ANewMacroIsTypedSavedAndCompiled) {
    frame.Execute(Command::console);
    frame.Execute(Command::newMacro);
    typeText("Sub Main");
    pressKeys("Return");
    // Tab puts in three blanks and Return repeats them on the next line. That is why three
    // Backspaces are needed before End Sub: fewer would leave it indented, more would join it to
    // the line above.
    pressKeys("Tab");
    typeText("Print 1");
    pressKeys("Return");
    pressKeys("Backspace");
    pressKeys("Backspace");
    pressKeys("Backspace");
    typeText("End Sub");
    EXPECT_TRUE(Editor().isWindowModified());

    // The name has no extension, so that the check below also covers its completion to typed.orx.
    // A new macro gets CR LF at its line ends.
    user.fileToSave = QString::fromStdString(folder.Path("typed"));
    pressKeys("Ctrl+S");
    EXPECT_EQ(folder.Read("typed.orx"), "Sub Main\r\n   Print 1\r\nEnd Sub\r\n");
    EXPECT_FALSE(Editor().isWindowModified());

    pressKeys("F6");
    EXPECT_TRUE(std::filesystem::exists(folder.Path("typed.orb")));
    // The macro now differs from what F6 compiled. F5 has to take up the change, and it leaves the
    // window unmodified.
    typeText(" ' changed");
    pressKeys("F5");
    // Print puts a blank on both sides of a positive number, so 1 is looked for as " 1 " with the
    // line end behind it.
    EXPECT_NE(ConsoleText().find(" 1 \n"), std::string::npos) << ConsoleText();
    EXPECT_FALSE(Editor().isWindowModified());
}

TEST_F(EditingTest, NewMacrosThatNameDocumentsBecomeScripts) {
    frame.Execute(Command::newMacro);
    // The text decides on the extension: a macro that names such a type gets .spt where a plain
    // one gets .orx. Both the first save and Save As have to look at it.
    typeText("Dim sales As ZuReport");
    user.fileToSave = QString::fromStdString(folder.Path("sales"));
    pressKeys("Ctrl+S");
    user.fileToSave = QString::fromStdString(folder.Path("copy"));
    frame.Execute(Command::saveAs);
    EXPECT_TRUE(std::filesystem::exists(folder.Path("sales.spt")));
    EXPECT_TRUE(std::filesystem::exists(folder.Path("copy.spt")));

    frame.Execute(Command::newMacro);
    // Here no type is declared, and the use of Documents alone is enough for .spt.
    typeText("Documents.Open \"sales\"");
    user.fileToSave = QString::fromStdString(folder.Path("opening"));
    pressKeys("Ctrl+S");
    EXPECT_TRUE(std::filesystem::exists(folder.Path("opening.spt")));
}

TEST_F(EditingTest, KeysLeadThroughTheErrorsOfACompile) {
    Open("wrong.orx", "Sub Main\nx = = 1\ny = 2\nz = ) 3\nEnd Sub\n");
    frame.Execute(Command::compile);
    EXPECT_EQ(frame.Host().GetRunState(), RunState::error);
    pressKeys("Ctrl+N");
    EXPECT_EQ(CaretLine(), 2u);
    pressKeys("Ctrl+N");
    EXPECT_EQ(CaretLine(), 4u);
    pressKeys("Ctrl+P");
    EXPECT_EQ(CaretLine(), 2u);
    EXPECT_TRUE(Editor().Pane().Text().Lines()[3].marks);

    const QLabel& state = findControl<QLabel>(frame, "runState");
    EXPECT_EQ(state.text(), "ERROR");
    // A macro without errors comes to the front. The list of errors belongs to the last compile
    // and not to the window in front, so Ctrl+N leads back to wrong.orx.
    Open("right.orx", "Sub Main\nEnd Sub\n");
    pressKeys("Ctrl+N");
    EXPECT_TRUE(Editor().windowTitle().contains("wrong.orx"));
    EXPECT_EQ(state.text(), "ERROR");
}

TEST_F(EditingTest, FindsAndReplaces) {
    EditableText& text = Open("words.orx", "one two\none two\n").Pane().Text();
    frame.Execute(Command::replace);
    auto* dialog = frame.findChild<MacroFindDialog*>();
    // Keys typed before the dialog and its field have the focus would end up in the macro.
    ASSERT_TRUE(dialog && waitForFocusIn(*dialog));
    ASSERT_TRUE(QTest::qWaitFor([&] { return findControl<QLineEdit>(*dialog, "text").hasFocus(); }));
    typeText("two");
    auto& replacement = findControl<QLineEdit>(*dialog, "replacement");
    replacement.insert(QChar(0x3a9));
    EXPECT_EQ(replacement.text(), "?") << "no macro can hold it";
    replacement.setText("twofold");
    // The search starts at the caret, which is at the top, and selects the "two" of the first
    // line. Replace All then counts 2, so it includes the match that is already selected.
    pressKeys("F3");
    EXPECT_EQ(text.SelectedText(), "two");
    findControl<QPushButton>(*dialog, "replaceAll").click();
    EXPECT_EQ(text.Lines()[0].text, "one twofold");
    EXPECT_EQ(text.Lines()[1].text, "one twofold");
    EXPECT_EQ(frame.statusBar()->currentMessage(), "Replaced from the caret on: 2");
    // "twofold" contains "two", so both lines could match again. The count of 1 shows that this
    // run starts behind the first replacement and reaches only the second line.
    findControl<QPushButton>(*dialog, "replaceAll").click();
    EXPECT_EQ(frame.statusBar()->currentMessage(), "Replaced from the caret on: 1");
    EXPECT_TRUE(user.messages.isEmpty());

    dialog->close();
    // Nothing follows when all is selected, and the search doesn't begin again at the top. So it
    // fails although "two" is still in the text. The dialog is closed by now, and the word comes
    // from what was remembered.
    text.SelectAll();
    frame.Execute(Command::findNext);
    EXPECT_EQ(user.messages, QStringList("Not able to find 'two'"));

    // Closing only schedules the deletion of the dialog. Without this step findChild could return
    // the old dialog, whose field holds "twofold" in any case.
    QCoreApplication::sendPostedEvents(dialog, QEvent::DeferredDelete);
    frame.Execute(Command::replace);
    auto& remembered = findControl<QLineEdit>(*frame.findChild<MacroFindDialog*>(), "replacement");
    EXPECT_EQ(remembered.text(), "twofold") << "or Replace All would delete what it finds";
}

TEST_F(EditingTest, ReplacesAllOfALongMacroInOneStep) {
    // Counts the title updates that reach the frame. It returns false, so the frame still handles
    // each event as usual.
    struct TitleChanges : QObject {
        bool eventFilter(QObject*, QEvent* event) override {
            count += event->type() == QEvent::ModifiedChange || event->type() == QEvent::WindowTitleChange;
            return false;
        }
        int count = 0;
    } titleChanges;
    std::string before;
    // Each seventh line, from the first on, is a comment without a match: 14,286 of the 100,000
    // lines. The other 85,714 are replaced. The last index, 99,999, leaves 4 when divided by 7, so
    // the last line is one of them.
    for (int i = 0; i < 100'000; i++) before += i % 7 ? "Print \"a line\"\r\n" : "' ---\r\n";
    EditableText& text = Open("long.orx", before).Pane().Text();
    frame.Execute(Command::replace);
    auto* dialog = frame.findChild<MacroFindDialog*>();
    // Written in small letters, it still has to find "Print", as case doesn't count in this
    // search.
    findControl<QLineEdit>(*dialog, "text").setText("print");
    findControl<QLineEdit>(*dialog, "replacement").setText("Debug");
    // Lets the events left from opening the file and the dialog pass before the filter is
    // installed, or they would be counted too.
    QTest::qWait(0);
    frame.installEventFilter(&titleChanges);

    QElapsedTimer clock;
    clock.start();
    findControl<QPushButton>(*dialog, "replaceAll").click();
    EXPECT_LT(clock.elapsed(), 5000);  // a tenth of a second on an idle machine
    EXPECT_EQ(text.Lines()[99'999].text, "Debug \"a line\"");
    // Title updates may be waiting in the event queue, and they must arrive before the count is
    // read. One for each replacement would be far too many.
    QTest::qWait(0);
    EXPECT_LE(titleChanges.count, 1);
    // A single undo has to bring back all of the lines. TextIn joins them with CR LF, which is why
    // the text was built with it.
    frame.Execute(Command::undo);
    EXPECT_EQ(text.Lines().TextIn({{}, text.Lines().End()}), before);
}

TEST_F(EditingTest, ClosingAsksAboutChanges) {
    Open("kept.orx", "Sub Main\nEnd Sub\n");
    typeText("x");
    // Cancel has to stop the frame from closing and keep the macro open with its change, so that
    // the second attempt has something to save.
    user.saveAnswer = SaveAnswer::cancel;
    EXPECT_FALSE(frame.close());
    ASSERT_TRUE(frame.ActiveWindow());
    user.saveAnswer = SaveAnswer::save;
    EXPECT_TRUE(frame.close());
    // The caret is at the top of an opened file, so the x comes first. The file keeps its plain LF
    // line ends, unlike a new macro.
    EXPECT_EQ(folder.Read("kept.orx"), "xSub Main\nEnd Sub\n");
}

TEST_F(EditingTest, AsksNothingWhereNothingCanBeLost) {
    frame.Execute(Command::newMacro);
    typeText("x");
    // A new macro that is empty again can be closed without a question, whether its text was taken
    // back letter by letter or deleted at once as below.
    pressKeys("Backspace");
    frame.Execute(Command::close);
    EXPECT_TRUE(user.askedToSave.isEmpty());
    frame.Execute(Command::newMacro);
    typeText("Print 1, 2, 3");
    pressKeys("Ctrl+A");
    pressKeys("Del");
    frame.Execute(Command::close);
    EXPECT_TRUE(user.askedToSave.isEmpty());
}

TEST_F(EditingTest, ADoubleClickReplacesAllOnce) {
    EditableText& text = Open("twice.orx", "a\na\n").Pane().Text();
    frame.Execute(Command::replace);
    auto* dialog = frame.findChild<MacroFindDialog*>();
    findControl<QLineEdit>(*dialog, "text").setText("a");
    findControl<QLineEdit>(*dialog, "replacement").setText("aa");
    int told = 0;
    QObject::connect(dialog, &MacroFindDialog::replacedAll, dialog, [&] { told++; });
    // A double click presses the button twice, and one more click follows. "aa" contains "a", so
    // any further run would leave more letters in the text.
    QTest::mouseDClick(&findControl<QPushButton>(*dialog, "replaceAll"), Qt::LeftButton);
    QTest::mouseClick(&findControl<QPushButton>(*dialog, "replaceAll"), Qt::LeftButton);
    EXPECT_EQ(text.Lines().TextIn({{}, text.Lines().End()}), "aa\r\naa\r\n");
    EXPECT_EQ(told, 1);
}

TEST_F(EditingTest, WhatIsUndoneUpToTheFileIsNoChange) {
    MacroWindow& editor = Open("kept.orx", "Sub Main\nEnd Sub\n");
    typeText("x");
    // The file now holds the text with x, and this point in the undo history becomes the
    // unmodified one. Undoing y returns to it. Undoing x as well goes past it, and the window
    // counts as modified again.
    frame.Execute(Command::save);
    typeText("y");
    EXPECT_TRUE(editor.isWindowModified());
    pressKeys("Ctrl+Z");
    EXPECT_FALSE(editor.isWindowModified());
    pressKeys("Ctrl+Z");
    EXPECT_TRUE(editor.isWindowModified());
    typeText("z");
    EXPECT_TRUE(editor.isWindowModified());  // as many changes as in the file, but other ones
    // The text is now the one that was first opened, without x, while the file has x. Typing z has
    // cut off the way back to the saved state, so no undo can reach it any more.
    pressKeys("Ctrl+Z");
    EXPECT_TRUE(editor.isWindowModified());
}

TEST_F(EditingTest, UndoneOnceTooOftenStaysForRedo) {
    for (const QString undo : {"Ctrl+Z", "Alt+Backspace"}) {
        SCOPED_TRACE(undo.toStdString());
        TextEdit& pane = Open("undone.orx", "Sub Main\nEnd Sub\n").Pane();
        pressKeys("End");
        typeText("x");
        // The first undo removes the x and the second finds nothing to do. If that one touched the
        // history, Ctrl+Y would have no x to bring back.
        pressKeys(undo + ' ' + undo + " Ctrl+Y");
        EXPECT_EQ(pane.Text().Lines()[0].text, "Sub Mainx");
        // Takes the x away again, so the macro is as in its file when it is closed and the next
        // round starts afresh.
        pressKeys(undo);
        frame.Execute(Command::close);
    }
}

TEST_F(EditingTest, ClosingAWindowForgetsItsErrors) {
    for (const Command closing : {Command::close, Command::closeAll}) {
        MacroWindow& wrong = Open("wrong.orx", "Sub Main\n1 +\nEnd Sub\n");
        frame.Execute(Command::compile);
        // Closing a macro that had no part in the compile must leave the errors alone.
        Open("other.orx", "Sub Main\nEnd Sub\n").close();
        EXPECT_EQ(frame.Host().GetRunState(), RunState::error);
        frame.Activate(wrong);
        frame.Execute(Command::nextError);
        // The status bar has to show the error first, or finding it empty after the closing would
        // prove nothing.
        EXPECT_NE(frame.statusBar()->currentMessage(), "");
        frame.Execute(closing);
        EXPECT_EQ(frame.Host().GetRunState(), RunState::editing);
        EXPECT_EQ(frame.statusBar()->currentMessage(), "");
    }
}

TEST_F(EditingTest, ClosingAMacroLeadsToTheOneBehindIt) {
    for (const char* name : {"one.orx", "two.orx", "three.orx"}) Open(name, "");
    frame.Execute(Command::console);
    // Opening the console leaves the macro in front active, so this closes three.orx and not the
    // console.
    frame.Execute(Command::close);
    EXPECT_TRUE(Editor().windowTitle().contains("two.orx"));
    frame.Activate(*frame.Console());
    // Closing a macro from behind must not take the front away from the console. One macro is
    // left, and the label goes on showing the place of its caret.
    frame.CloseWindow(*frame.Editors().front());
    EXPECT_EQ(frame.ActiveWindow(), frame.Console());
    const QLabel& place = findControl<QLabel>(frame, "caretPosition");
    EXPECT_EQ(place.text(), "Row: 1, Col: 1");
    frame.CloseWindow(*frame.Editors().front());
    // With the last macro gone there is no caret to report. The label is updated once events are
    // handled, hence the wait.
    EXPECT_TRUE(QTest::qWaitFor([&] { return place.text().isEmpty(); }));
}

TEST_F(EditingTest, QuestionsShowTheMacroThatTheyAreAbout) {
    for (const char* name : {"one.orx", "two.orx"}) {
        Open(name, "");
        typeText("x");
    }
    // A minimized macro must be brought to view before its question. The fixture notes the title
    // of the window in front only if that is visible, so the two lists below match only when each
    // macro was shown.
    Editor().parentWidget()->showMinimized();
    MacroWindow& front = Open("three.orx", "");
    // The default answer is to discard, so the frame gets through both questions and closes.
    // three.orx has no changes and isn't asked about.
    EXPECT_FALSE(frame.close() && frame.isVisible());
    EXPECT_EQ(user.askedToSave.size(), 2);
    EXPECT_EQ(user.shownAtQuestion, user.askedToSave);

    frame.show();
    user.saveAnswer = SaveAnswer::cancel;
    frame.Activate(front);
    // Asking brings other macros to the front. When the user cancels, the one that was there
    // before has to return.
    frame.Execute(Command::closeAll);
    EXPECT_EQ(frame.ActiveWindow(), &front);
}

TEST_F(EditingTest, OpensAllFilesThatAreDropped) {
    auto* files = new QMimeData;
    QList<QUrl> urls;
    for (const char* name : {"one.orx", "two.txt", "three.orx"}) {
        folder.Write(name, "text\n");
        urls << QUrl::fromLocalFile(QString::fromStdString(folder.Path(name)));
    }
    files->setUrls(urls);
    // QApplication gives a drop to the widget that accepted the drag before it, so this event must
    // be sent first. Neither event owns the data, which has to live until both are handled.
    QDragEnterEvent enter(QPoint(300, 300), Qt::CopyAction, files, Qt::LeftButton, Qt::NoModifier);
    QApplication::sendEvent(&frame, &enter);
    QDropEvent drop(QPointF(300, 300), Qt::CopyAction | Qt::MoveAction, files, Qt::LeftButton,
                    Qt::NoModifier);
    // Move is what the source proposes, so the frame must choose copy by itself.
    drop.setDropAction(Qt::MoveAction);
    QApplication::sendEvent(&frame, &drop);
    EXPECT_EQ(drop.dropAction(), Qt::CopyAction);  // or they would be deleted where they come from
    EXPECT_EQ(frame.Editors().size(), 3u);
    EXPECT_TRUE(user.messages.isEmpty()) << user.messages.join('\n').toStdString();
    delete files;
}

TEST_F(EditingTest, CharactersThatMacrosLackBecomeQuestionMarks) {
    EditableText& text = Open("empty.orx", "").Pane().Text();
    // The Chinese character has no counterpart in a macro and becomes one question mark. The LF is
    // a line end and not a lost character, so it gives a second line.
    QApplication::clipboard()->setText("a\u4e2db\nc");
    pressKeys("Ctrl+V");
    EXPECT_EQ(text.Lines()[0].text, "a?b");
    EXPECT_EQ(text.Lines()[1].text, "c");
    EXPECT_TRUE(frame.statusBar()->currentMessage().endsWith("question marks."));
    QApplication::clipboard()->clear();
    // With nothing to paste, the selected text has to stay as it is and not be replaced by
    // nothing.
    pressKeys("Ctrl+A Ctrl+V");
    EXPECT_EQ(text.SelectedText(), "a?b\r\nc");
}

TEST_F(EditingTest, ScreenReadersFindTheTextOfAMacro) {
    // A macro stores the é as the single byte E9, and the reader has to get it as the Unicode
    // character.
    TextEdit& pane = Open("read.orx", "caf\xe9 one\ntwo\nthree\n").Pane();
    QAccessibleInterface* reader = QAccessible::queryAccessibleInterface(&pane);
    ASSERT_TRUE(reader && reader->textInterface());
    EXPECT_TRUE(reader->text(QAccessible::Name).endsWith("read.orx"));
    QAccessibleTextInterface& text = *reader->textInterface();
    EXPECT_EQ(text.text(0, 4), QString("caf\u00e9"));
    text.setCursorPosition(11);
    EXPECT_EQ(pane.Text().Caret(), (TextPosition{1, 1}));
    int start = 0, end = 0;
    EXPECT_EQ(text.textAtOffset(text.cursorPosition(), QAccessible::LineBoundary, &start, &end), "two\r\n");
    EXPECT_EQ(text.textAtOffset(text.cursorPosition(), QAccessible::WordBoundary, &start, &end), "two");
    // One pixel left of the middle lies in the left half of the character, which belongs to offset
    // 11 even if points are rounded to the nearest gap.
    EXPECT_EQ(text.offsetAtPoint(text.characterRect(11).center() - QPoint(1, 0)), 11);
}

TEST_F(EditingTest, TheWindowMenuLeadsToEveryWindow) {
    MacroWindow& first = Open("first.orx", "");
    Open("second.orx", "");
    pressKeys("Alt+W 1");
    EXPECT_EQ(frame.ActiveWindow(), &first);
    EXPECT_TRUE(first.Pane().hasFocus());
}

TEST_F(EditingTest, TheTitleSaysThatTheMacroBehindAClosedOneIsNotSaved) {
    for (const char* name : {"first.orx", "second.orx"}) {
        Open(name, "");
        typeText("x");
    }
    // Closing only schedules the deletion, and the pointer turns null when it has happened. The
    // title is checked after that, so it can't be the state of second.orx that is seen.
    const QPointer<QWidget> closed = Editor().parentWidget();
    closed->close();
    ASSERT_TRUE(QTest::qWaitFor([&] { return !closed; }));
    EXPECT_TRUE(QTest::qWaitFor([&] { return frame.isWindowModified(); }));
}

TEST_F(EditingTest, TheFileMenuLeadsToRecentFiles) {
    MacroWindow& first = Open("first.orx", "");
    Open("second.orx", "");
    // The file opened last comes first in the list, so 2 is first.orx. It is open already, and its
    // window is activated instead of a second one being made.
    pressKeys("Alt+F 2");
    EXPECT_EQ(frame.ActiveWindow(), &first);
}

// No command may be in a menu, enabled, and then do nothing for want of code.
TEST_F(EditingTest, EveryWindowCommandWorks) {
    Open("first.orx", "Sub Main\nEnd Sub\n");
    Open("second.orx", "Sub Main\nEnd Sub\n");
    // Qt keeps the "[*]" in windowTitle and turns it into a mark for changes only when it draws
    // the title.
    QString title = "Orx Demo - [" + QString::fromStdString(folder.Path("second.orx")) + "[*]]";
    EXPECT_TRUE(QTest::qWaitFor([&] { return frame.windowTitle() == title; }))
        << frame.windowTitle().toStdString();
    frame.Execute(Command::console);
    frame.Execute(Command::variables);
    ASSERT_TRUE(frame.Console() && Variables());
    for (Command command : {Command::tile, Command::cascade, Command::arrangeIcons, Command::arrange}) {
        frame.Execute(command);
        EXPECT_EQ(frame.Editors().size(), 2u);
    }
    frame.Activate(*frame.Editors().back());
    frame.Execute(Command::cascade);
    // This is the upper edge of the macro in front. Cascaded windows lie lower the farther they
    // are in front, so the two panes must start above it to keep their titles in sight.
    int heightOfAll = Editor().parentWidget()->y();
    for (QWidget* window : {static_cast<QWidget*>(frame.Console()), static_cast<QWidget*>(Variables())})
        EXPECT_LT(window->parentWidget()->y(), heightOfAll) << "the title is covered";
    frame.Execute(Command::arrange);
    auto heightOfConsole = [&] { return frame.Console()->parentWidget()->height(); };
    int before = heightOfConsole();
    frame.resize(frame.width(), frame.height() + 200);
    // The area for the windows gets its new size only when these events are handled. Arranging
    // before that would share out the old height.
    QCoreApplication::processEvents();
    frame.Execute(Command::arrange);
    EXPECT_GT(heightOfConsole(), before);
    int heightBeside = Editor().parentWidget()->height();
    // The command closes an open console, and its room goes to the macros. Opening it again must
    // restore exactly the same height.
    frame.Execute(Command::console);
    EXPECT_GT(Editor().parentWidget()->height(), heightBeside);
    frame.Execute(Command::console);
    EXPECT_EQ(Editor().parentWidget()->height(), heightBeside);
    frame.Execute(Command::closeAll);
    EXPECT_FALSE(frame.ActiveWindow());
    EXPECT_FALSE(frame.Console() || Variables());
    frame.Execute(Command::console);
    EXPECT_TRUE(frame.Console());
}

TEST_F(EditingTest, MacrosOpenMaximizedWhenTheOneInFrontIs) {
    Open("first.orx", "");
    frame.Execute(Command::console);
    // Taken before any window is maximized. Both this and the macro's geometry are relative to the
    // area that holds the windows, so they can be compared.
    const QRect console = frame.Console()->parentWidget()->geometry();
    for (const bool isMaximized : {true, false}) {
        // In the second round this is the macro that the first one opened maximized, so showNormal
        // has a real effect. A normal window lies clear of the console, a maximized one covers it.
        QWidget& inFront = *Editor().parentWidget();
        isMaximized ? inFront.showMaximized() : inFront.showNormal();
        EXPECT_EQ(inFront.geometry().intersects(console), isMaximized);
        frame.Execute(Command::newMacro);
        const QWidget& opened = *Editor().parentWidget();
        EXPECT_EQ(opened.isMaximized(), isMaximized);
        EXPECT_EQ(opened.geometry().contains(console), isMaximized);
    }
}

TEST_F(EditingTest, DialogsHaveNoFaults) {
    SearchState search;
    EXPECT_EQ(faultsAtAllFontSizes([&] {
                  auto dialog =
                      std::make_unique<MacroFindDialog>(nullptr, search, true, [] { return nullptr; });
                  // The unique_ptr owns the dialog. If closing deleted it as well, it would be
                  // destroyed twice.
                  dialog->setAttribute(Qt::WA_DeleteOnClose, false);
                  return dialog;
              }),
              "");
}

}  // namespace

TEST_F(EditingTest, KeysStayWithTheMacroThatWasInFront) {
    MacroWindow& first = Open("first.orx", "a\n");
    Open("second.orx", "b\n");
    frame.Activate(first);
    for (Command pane : {Command::variables, Command::console}) {
        frame.Execute(pane);
        EXPECT_EQ(frame.ActiveWindow(), &first);
        // The pane opened without taking the front, so it is looked up among the subwindows as the
        // one that holds no macro, and activated by hand.
        for (QMdiSubWindow* window : frame.findChildren<QMdiSubWindow*>())
            if (!dynamic_cast<MacroWindow*>(window->widget()))
                frame.Activate(dynamic_cast<PaneWindow&>(*window->widget()));
        EXPECT_NE(frame.ActiveWindow(), &first);
        const int height = first.height();
        // The console goes by way of Close, which acts on the window in front. The variables go by
        // their own command, which closes them when they are open.
        frame.Execute(pane == Command::console ? Command::close : pane);
        EXPECT_TRUE(QTest::qWaitFor([&] { return frame.ActiveWindow() == &first; }));
        // Only the console shares the height with the macro, so only its closing has to make the
        // macro taller.
        EXPECT_TRUE(pane == Command::variables || first.height() > height);
        EXPECT_EQ(frame.focusWidget(), &first.Pane());
    }
}

TEST_F(EditingTest, ClicksMeetWhatIsSeen) {
    std::string text;
    for (int line = 1; line <= 200; line++) text += "word" + std::to_string(line) + " other\n";
    TextEdit& pane = Open("long.orx", text).Pane();
    pane.resize(pane.width(), 10 * pane.CaretRectangle().height() + 5);
    QTest::qWait(10);
    EXPECT_TRUE(pane.verticalScrollBar()->isVisible());
    // Two pixels above the lower edge lies the last line, which may be only partly visible. If a
    // click there scrolled, the second press of a double click would meet another line.
    const QPoint lowest(20, pane.viewport()->height() - 2);
    const TextPosition place = pane.PositionAt(lowest);
    QTest::mouseClick(pane.viewport(), Qt::LeftButton, {}, lowest);
    EXPECT_EQ(pane.Text().Caret(), place);
    EXPECT_EQ(pane.PositionAt(lowest), place);  // nothing has scrolled
    QTest::mouseDClick(pane.viewport(), Qt::LeftButton, {}, lowest);
    const std::string word = pane.Text().SelectedText();
    // A hand that shakes by one pixel while the button is still down must not change the word that
    // the double click selected.
    QMouseEvent trembling(QEvent::MouseMove, lowest + QPoint(1, 0), pane.viewport()->mapToGlobal(lowest),
                          Qt::NoButton, Qt::LeftButton, {});
    QApplication::sendEvent(pane.viewport(), &trembling);
    EXPECT_EQ(pane.Text().SelectedText(), word);
    // An empty selection would have stayed the same too, so this makes sure that there was a word.
    EXPECT_EQ(word.substr(0, 4), "word");
}

TEST_F(EditingTest, TheCaretIsSeenAtTheEndOfALongLine) {
    TextEdit& pane = Open("long.orx", std::string(997, 'x') + "\n").Pane();
    pane.Text().MoveCaret({0, 997});
    // Twenty widths in a row leave each possible remainder at the right edge for letters of up to
    // 20 pixels. A caret that is cut off at just one of them would be missed with a single width.
    for (int width = 300; width < 320; width++) {
        pane.resize(width, 200);
        pane.ShowCaret();
        EXPECT_TRUE(pane.viewport()->rect().contains(pane.CaretRectangle().topLeft())) << width;
    }
}

TEST_F(EditingTest, ErrorsAreFoundAgainBehindChanges) {
    MacroWindow& editor = Open("bad.orx", "Sub Main\n  x = = 1\n  Print 1\n  y = = 2\nEnd Sub\n");
    frame.Execute(Command::compile);
    EXPECT_EQ(CaretLine(), 2u);
    editor.Pane().Text().MoveCaret({0, 8});
    editor.Pane().ReplaceSelection("\r\n  ' new\r\n  ' new");
    // The compile has shown the first error already, yet the first step after it leads there again
    // and not to the second.
    frame.Execute(Command::nextError);
    EXPECT_EQ(CaretLine(), 4u);
    frame.Execute(Command::nextError);
    EXPECT_EQ(CaretLine(), 6u);
}
