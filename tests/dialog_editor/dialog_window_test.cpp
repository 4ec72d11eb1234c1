/*
 * Works the dialog window as a user does, with keys, mouse and fields, and reads the result from
 * what the window sends to the macro. The fixture opens a small dialog, catches the sent text and
 * gives the canvas the focus, where keys move and choose controls. Looking at the lines sends the
 * dialog, so tests about unsent changes look at the sent text or the window's state instead.
 * Questions are modal and need their answer arranged beforehand.
 */
#include "editor/dialog_editor/dialog_window.h"

#include <QAction>
#include <QApplication>
#include <QClipboard>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QSpinBox>
#include <QStatusBar>
#include <QTest>
#include <QTimer>

#include "editor/dialog_editor/dialog_canvas.h"
#include "editor/documents/dialog_blocks.h"
#include "windows_tools/find_control.h"
#include "windows_tools/keys.h"
#include "windows_tools/window_check.h"
#include "windows_tools/window_test.h"

namespace {

constexpr const char* written =
    "Begin Dialog A 100, 60, \"Order\"\r\n"
    "' a comment\r\n"
    "OKButton 10, 20, 42, 14\r\n"
    "Text 10, 40, wide, 8, \"Hello\"\r\n"
    "End Dialog\r\n";

class DialogWindowTest : public WindowTest {
protected:
    DialogWindowTest() {
        window.Open({.text = written});
        // Stands for the macro; true tells the window that the text has arrived.
        window.send = [this](const std::string& text) {
            sent = text;
            return true;
        };
        window.show();
        // Keys reach the window only once it is active, and the canvas can take the focus only
        // then.
        EXPECT_TRUE(QTest::qWaitForWindowActive(&window));
        canvas.setFocus();
    }
    std::vector<DialogLine> Lines() {  // as the macro gets them
        // Sends first, so whatever was still open counts as sent afterwards.
        window.Update();
        return DialogBlock(sent).Lines();
    }
    // Presses the keys in the question that comes next.
    static void Answer(const QString& keys) {
        // Runs from the event loop that the question starts. Answer must therefore be called
        // before whatever raises the question, which doesn't return until it is answered.
        QTimer::singleShot(0, [keys] {
            QWidget* question = QApplication::activeModalWidget();
            ASSERT_TRUE(question && waitForFocusIn(*question));
            pressKeys(keys);
        });
    }
    std::string Line(std::size_t number) { return Lines().at(number).Source(); }

    DialogWindow window;
    // Declared behind the window, since members are initialized in this order and the canvas is
    // looked up in it.
    DialogCanvas& canvas = *window.findChild<DialogCanvas*>();
    std::string sent;
};

TEST_F(DialogWindowTest, ShowsADialogOfAnySize) {
    // Each number fits into 32 bits, but a corner plus a size is 4000000000 and doesn't. Showing,
    // choosing and moving must cope with that.
    window.Open(
        {.text = "Begin Dialog A 2000000000, -2000000000, 2000000000, 2000000000\r\n"
                 "PushButton 2000000000, -2000000000, 2000000000, 2000000000, \"Far\"\r\nEnd Dialog\r\n"});
    pressKeys("Tab Right");
    EXPECT_LT(canvas.minimumWidth(), 20'000);
}

TEST_F(DialogWindowTest, LeavesLinesAloneWhoseTextHasNoEnd) {
    const std::string open = "CheckBox 8, 48, 60, 8, \"open\r\n";
    window.Open({.text = "Begin Dialog A 200, 100\r\nOKButton 150, 8, 42, 14\r\n" + open + "End Dialog\r\n"});
    pressKeys("Tab Down");
    // The text lacks its closing quote, so there is no telling where it ends. The line has to come
    // back unchanged.
    EXPECT_EQ(Line(2), open);
}

TEST_F(DialogWindowTest, KeepsItsScaleWhenAControlMoves) {
    for (int width = 40; width < 60; width++) {
        window.Open({.text = "Begin Dialog A 200, 100\r\nText 8, 10, " + std::to_string(width) +
                             ", 8, \"Amount in Euro\"\r\nOKButton 150, 8, 42, 14\r\nEnd Dialog\r\n"});
        pressKeys("Tab");
        // Taken once the control is chosen. The four steps to the right, from x 8 to 12, must not
        // resize the canvas, or the drawing would jump under the user's hand.
        const QSize size = canvas.minimumSize();
        for (int step = 0; step < 4; step++) {
            pressKeys("Right");
            EXPECT_EQ(canvas.minimumSize(), size) << width;
        }
    }
}

TEST_F(DialogWindowTest, WhatIsTypedBehindInsertIsTheTextOfTheNewControl) {
    pressKeys("Alt+I C");
    typeText("Lights");
    pressKeys("Return Alt+I E");
    typeText("street");
    pressKeys("Return");
    // A check box begins with its text and a text box, which has none, with its name. Both new
    // lines stand behind the Text, at 4 and 5.
    EXPECT_NE(Line(4).find("\"Lights\", .CheckBox1"), std::string::npos) << sent;
    EXPECT_NE(Line(5).find(".street"), std::string::npos) << sent;
}

TEST_F(DialogWindowTest, AStrayLetterReplacesNoTextOrName) {
    // The Text is chosen but not new, so letters go nowhere; nor do they once everything is
    // chosen.
    pressKeys("Tab Tab");
    typeText("s");
    pressKeys("Ctrl+A");
    typeText("x");
    EXPECT_TRUE(canvas.hasFocus());
    EXPECT_EQ(Line(3), "Text 10, 40, wide, 8, \"Hello\"\r\n");
    EXPECT_EQ(Line(2), "OKButton 10, 20, 42, 14\r\n");
}

TEST_F(DialogWindowTest, NothingIsTypedIntoTheDialogWhenTheControlOfAFieldIsGone) {
    for (const char* way : {"Cu&t", "&Delete", "&Undo"}) {
        for (const char* field : {"width", "text", "x", "kinds"}) {
            pressKeys("Alt+I C");
            // The focus is put into a field of the new control just before that control vanishes.
            findControl<QWidget>(window, field).setFocus();
            const std::string before = Line(0);
            // Actions are found by their caption, in which the ampersand marks the access key.
            for (QAction* action : window.findChildren<QAction*>())
                if (action->text() == way) action->trigger();
            EXPECT_TRUE(canvas.hasFocus()) << way << ' ' << field;
            // Digits would fit into the width and the text alike. If the focus stayed in the
            // field, they would land in the dialog, which is chosen now.
            typeText("2027");
            EXPECT_EQ(Lines().size(), 5u);
            EXPECT_NE(Line(0).find("100, "), std::string::npos) << sent;
            EXPECT_NE(Line(0).find("\"Order\""), std::string::npos) << sent;
        }
    }
}

TEST_F(DialogWindowTest, KeysMoveSizeAndUndo) {
    pressKeys("Tab Right Ctrl+Down Shift+Left");
    // Right adds 1 to x, Ctrl+Down adds 8 to y, and Shift+Left takes 1 from the width. Each is one
    // step for undo.
    EXPECT_EQ(Line(2), "OKButton 11, 28, 41, 14\r\n");
    pressKeys("Ctrl+Z Ctrl+Z");
    EXPECT_EQ(Line(2), "OKButton 11, 20, 42, 14\r\n");
    pressKeys("Ctrl+Y Ctrl+S");
    // Looks at the sent text itself, as Line would send once more and hide a Ctrl+S that did
    // nothing.
    EXPECT_NE(sent.find("OKButton 11, 28, 42, 14\r\n"), std::string::npos) << sent;
    EXPECT_TRUE(window.IsSent());
    pressKeys("Tab Right");
    EXPECT_EQ(Line(3), "Text 11, 40, wide, 8, \"Hello\"\r\n");
    pressKeys("Shift+Right");  // an expression stays
    EXPECT_EQ(Line(3), "Text 11, 40, wide, 8, \"Hello\"\r\n");
    pressKeys("Del");
    EXPECT_EQ(Lines().size(), 4u);
}

TEST_F(DialogWindowTest, TheMouseMovesAControl) {
    pressKeys("Tab");
    QPoint middle = canvas.PixelsOf({10, 20, 42, 14}).center();
    QTest::mousePress(&canvas, Qt::LeftButton, {}, middle);
    QTest::mouseMove(&canvas, middle + QPoint(40, 0));
    QTest::mouseRelease(&canvas, Qt::LeftButton, {}, middle + QPoint(40, 0));
    // How many units 40 pixels make depends on the scale, so only the direction is checked. What
    // wasn't dragged must stay exact.
    EXPECT_GT(Lines()[2].Number(Measure::x), 10);
    EXPECT_EQ(Lines()[2].Number(Measure::y), 20);
    EXPECT_EQ(Lines()[2].Number(Measure::width), 42);
}

TEST_F(DialogWindowTest, AClickChoosesOneControlAndADragMovesIt) {
    pressKeys("Ctrl+A");
    const QPoint button = canvas.PixelsOf({10, 20, 42, 14}).center();
    // Everything was chosen; a click without a drag leaves just the control under it, so Right
    // moves the button alone.
    QTest::mouseClick(&canvas, Qt::LeftButton, {}, button);
    pressKeys("Right");
    EXPECT_EQ(Line(2), "OKButton 11, 20, 42, 14\r\n");
    EXPECT_EQ(Line(3), "Text 10, 40, wide, 8, \"Hello\"\r\n");

    pressKeys("Escape");
    // One pixel inside the left edge. On a control that isn't chosen yet, a drag from there moves
    // it and doesn't size it, so the width stays 42.
    const QPoint edge(canvas.PixelsOf({11, 20, 42, 14}).left() + 1, button.y());
    QTest::mousePress(&canvas, Qt::LeftButton, {}, edge);
    QTest::mouseMove(&canvas, edge + QPoint(30, 0));
    QTest::mouseRelease(&canvas, Qt::LeftButton, {}, edge + QPoint(30, 0));
    EXPECT_GT(Lines()[2].Number(Measure::x), 11);
    EXPECT_EQ(Lines()[2].Number(Measure::width), 42);
}

TEST_F(DialogWindowTest, PropertiesChangeTheChosenControl) {
    pressKeys("Tab Tab");
    auto& text = findControl<QLineEdit>(window, "text");
    text.setFocus();
    text.selectAll();
    typeText("&Name:");
    pressKeys("Return");
    EXPECT_EQ(Line(3), "Text 10, 40, wide, 8, \"&Name:\"\r\n");
    // The width is `wide`, which a field for numbers can't hold.
    EXPECT_FALSE(findControl<QWidget>(window, "width").isEnabled());

    window.Open({.text = "Begin Dialog Begun\r\nEnd Dialog\r\n"});
    // The missing size was filled in on opening, so the dialog already differs from what the macro
    // has.
    EXPECT_FALSE(window.IsSent()) << "its macro doesn't compile";
    text.setFocus();
    typeText("Order");
    pressKeys("Return");
    findControl<QWidget>(window, "width").setFocus();
    pressKeys("Up Return");
    EXPECT_TRUE(canvas.hasFocus());
    EXPECT_EQ(Line(0), "Begin Dialog Begun 201, 100, \"Order\"\r\n");
    pressKeys("Ctrl+Z Ctrl+Z");
    // Two steps back undo the width and the title, but not the size that was filled in on opening.
    EXPECT_EQ(Line(0), "Begin Dialog Begun 200, 100\r\n");
}

TEST_F(DialogWindowTest, TellsWhatIsWrongAndWhatTheMacroNeeds) {
    auto& function = findControl<QLineEdit>(window, "function");
    function.setFocus();
    typeText("Check");
    pressKeys("Return");
    EXPECT_TRUE(window.statusBar()->currentMessage().contains("Function Check("));
    pressKeys("Tab");
    auto& name = findControl<QLineEdit>(window, "name");
    for (const char* entered : {"fine", "1st"}) {
        name.setFocus();
        name.selectAll();
        typeText(entered);
        pressKeys("Return");
        EXPECT_EQ(name.text(), "fine");
        // An accepted name hands the focus back to the canvas. A refused one keeps it in the
        // field, which shows the former name again, and the message tells why.
        EXPECT_EQ(canvas.hasFocus(), *entered == 'f');
        EXPECT_EQ(window.statusBar()->currentMessage().contains("letter"), *entered != 'f');
    }
    // Goes behind what the field shows and makes `fine 2`, which is no name. Nothing has been sent
    // yet in this test, so an empty text proves that Ctrl+S held it back.
    typeText(" 2");
    pressKeys("Ctrl+S");
    EXPECT_TRUE(window.statusBar()->currentMessage().contains("letter"));
    EXPECT_EQ(sent, "") << "the user hears of it first";
    pressKeys("Escape Right");
    EXPECT_EQ(window.statusBar()->currentMessage(), "");
    EXPECT_EQ(Lines()[2].Name(), "fine");
}

TEST_F(DialogWindowTest, UndoInAFieldKnowsNothingOfAnotherControl) {
    window.Open({.text = "Begin Dialog A 200, 100\r\nCheckBox 8, 8, 60, 8, \"Red\", .red\r\n"
                         "CheckBox 8, 48, 60, 8, \"Blue\", .blue\r\nEnd Dialog\r\n"});
    auto& name = findControl<QLineEdit>(window, "name");
    for (const char* control : {"red", "blue"}) {
        canvas.setFocus();
        pressKeys("Tab");
        ASSERT_EQ(name.text(), control);
        name.setFocus();
        name.selectAll();
        // A refused name leaves traces in the field's own history, first for one control and then
        // for the other.
        typeText("1st");
        pressKeys("Return");
    }
    canvas.setFocus();
    pressKeys("Shift+Tab");
    name.setFocus();
    pressKeys("Ctrl+Z");
    // Neither the refused name nor that of the other control may come back here, or it could be
    // entered for the wrong one.
    EXPECT_EQ(name.text(), "red");
}

TEST_F(DialogWindowTest, ATextHasOneLineAndTheCharactersOfMacros) {
    auto& text = findControl<QLineEdit>(window, "text");
    // What is pasted, what is typed behind it, and what must show. Line breaks become one blank,
    // at the ends none, but the blank has to wait for further typing before it is dropped. A
    // character that macros don't have becomes a question mark.
    for (const auto& [pasted, typed, shown] :
         {std::tuple("Bring a towel\n", "and a cap", "Bring a towel and a cap"),
          {"\r\none\r\ntwo\n", "", "one two"},
          {"\u03a9", "", "?"}}) {
        text.setFocus();
        text.selectAll();
        text.insert(pasted);
        typeText(typed);
        pressKeys("Return");
        EXPECT_EQ(text.text(), shown);
        EXPECT_EQ(Lines()[0].Text(), shown);
    }
}

TEST_F(DialogWindowTest, ClosingAsksAboutChanges) {
    const auto typeNew = [this] {
        findControl<QLineEdit>(window, "text").setFocus();
        pressKeys("Ctrl+A");
        typeText("New");
    };
    typeNew();
    // Escape calls off the closing, and what was typed stays for the next try.
    Answer("Esc");
    EXPECT_FALSE(window.close());
    // Return takes the question's default, which sends. The text counts although nobody pressed
    // Return in its field.
    Answer("Return");  // it is still being typed
    EXPECT_TRUE(window.close());
    EXPECT_NE(sent.find("\"New\""), std::string::npos) << sent;

    window.Open({.text = written});
    window.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    typeNew();
    std::string unsent;
    window.keepUnsent = [&](const std::string& text) { unsent = text; };
    Answer("Alt+D");
    EXPECT_TRUE(window.close());
    // Discarded changes are not kept for recovery.
    EXPECT_EQ(unsent, "");
}

TEST_F(DialogWindowTest, UndoWorksInAFieldToo) {
    auto& text = findControl<QLineEdit>(window, "text");
    text.setFocus();
    text.selectAll();
    typeText("Now");
    pressKeys("Ctrl+Z");
    // Undo and redo keep the field in step with the dialog, even though Return wasn't pressed.
    EXPECT_EQ(text.text(), "Order");
    pressKeys("Ctrl+Y");
    EXPECT_EQ(text.text(), "Now");
    EXPECT_EQ(Lines()[0].Text(), "Now");
    findControl<QWidget>(window, "width").setFocus();
    pressKeys("Up Ctrl+Z");
    EXPECT_EQ(Lines()[0].Number(Measure::width), 100);
}

TEST_F(DialogWindowTest, EscapeDiscardsWhatWasTypedInAField) {
    pressKeys("Alt+I L");
    typeText("red");
    pressKeys("Return");
    typeText("blue");
    pressKeys("Ctrl+Return");
    struct Case {
        const char *field, *property, *typed;
    };
    for (const Case& field :
         {Case{"name", "text", "other"}, Case{"items", "plainText", "green"}, Case{"width", "text", "123"}}) {
        // The fields are of different classes, so their content is read as a property by its name.
        auto& shown = findControl<QWidget>(window, field.field);
        shown.setFocus();
        const QVariant before = shown.property(field.property);
        // Compared afterwards, because a discarded entry must not have reached the dialog either.
        const std::string dialog = window.Unsent();
        pressKeys("Ctrl+A");
        typeText(field.typed);
        EXPECT_EQ(shown.property(field.property).toString(), field.typed);
        pressKeys("Escape");
        EXPECT_EQ(shown.property(field.property), before) << field.field;
        EXPECT_TRUE(canvas.hasFocus()) << field.field;
        EXPECT_EQ(window.Unsent(), dialog);
    }
}

TEST_F(DialogWindowTest, ReturnInTheListOfControlsEditsTheTextOfTheChosenOne) {
    findControl<QWidget>(window, "controls").setFocus();
    pressKeys("Down Return");
    // Which field it is depends on the kind chosen: one without a text of its own offers the name.
    EXPECT_TRUE(findControl<QWidget>(window, "name").hasFocus() ||
                findControl<QWidget>(window, "text").hasFocus());
}

TEST_F(DialogWindowTest, GoesOnTypingItemsBehindAnUpdate) {
    pressKeys("Alt+I L");
    typeText("red");
    // Return begins a new line that is still empty when the dialog is sent. The field must keep
    // this line and the cursor, or `blue` would join `red`.
    pressKeys("Return Ctrl+S");
    typeText("blue");
    pressKeys("Ctrl+S");
    EXPECT_NE(sent.find("\"red\" + Chr$(9) + \"blue\""), std::string::npos) << sent;
    // Ctrl+Return leaves the field. Return on the canvas comes back to it with the cursor at the
    // end, so `ish` continues the last item.
    pressKeys("Ctrl+Return Return");
    typeText("ish");
    pressKeys("Ctrl+S");
    EXPECT_NE(sent.find("\"red\" + Chr$(9) + \"blueish\""), std::string::npos) << sent;
}

TEST_F(DialogWindowTest, KeepsTheArrayOfAListWithoutItems) {
    const std::string list = "ListBox 10, 40, 80, 40, reasons, .reason\r\n";
    window.Open({.text = "Begin Dialog A 200, 100\r\n" + list + "OKButton 150, 8, 42, 14\r\nEnd Dialog\r\n"});
    canvas.setFocus();
    pressKeys("Tab");
    // Once the field is just left empty, once something is typed and deleted again. A field with
    // nothing but an empty line means no items, so the array stays.
    for (const char* typed : {"", "nothing of it"}) {
        findControl<QWidget>(window, "items").setFocus();
        typeText(typed);
        pressKeys("Ctrl+A Delete Return Ctrl+Return");
        EXPECT_EQ(Line(1), list);
    }
}

TEST_F(DialogWindowTest, DrawsWithTheKeyboardAlone) {
    window.Open({.text = ""});
    pressKeys("Alt+I T");
    typeText("&Who:");
    pressKeys("Return Alt+I E Tab Shift+Tab Ctrl+S");
    // The text box begins 4 below the Text, at 8 + 8 + 4 = 20, and keeps its given name as nothing
    // was typed. Tab and Shift+Tab only move the choice and leave no trace.
    EXPECT_EQ(sent,
              "Begin Dialog UserDialog 200, 100, \"Dialog\"\r\n"
              "    Text 8, 8, 60, 8, \"&Who:\"\r\n"
              "    TextBox 8, 20, 80, 12, .TextBox1\r\n"
              "    OKButton 106, 80, 42, 14\r\n"
              "    CancelButton 152, 80, 42, 14\r\n"
              "End Dialog\r\n");
}

TEST_F(DialogWindowTest, ABandChoosesSeveralControls) {
    // The band ends at about 40, 44, inside the Text and short of the button's right edge at 52.
    // Touching a control is enough to choose it.
    QPoint start = canvas.PixelsOf({2, 12, 1, 1}).topLeft(), end = canvas.PixelsOf({40, 44, 1, 1}).center();
    QTest::mousePress(&canvas, Qt::LeftButton, {}, start);
    QTest::mouseMove(&canvas, end);
    QTest::mouseRelease(&canvas, Qt::LeftButton, {}, end);
    pressKeys("Ctrl+C Right");
    EXPECT_EQ(Line(2), "OKButton 11, 20, 42, 14\r\n");
    EXPECT_EQ(Line(3), "Text 11, 40, wide, 8, \"Hello\"\r\n");
    // Copied before the move, so x is still 10. The comment between the two controls isn't part of
    // the copy, and lines end without a carriage return.
    EXPECT_EQ(QApplication::clipboard()->text(),
              "OKButton 10, 20, 42, 14\nText 10, 40, wide, 8, \"Hello\"\n");
}

TEST_F(DialogWindowTest, WhatWasNotSentStays) {
    pressKeys("Tab Right");
    const std::string other = "Begin Dialog A 50, 50\r\nOKButton 1, 1, 9, 9\r\nEnd Dialog\r\n";
    Answer("Return");
    EXPECT_FALSE(window.OpenUnlessChanged({.text = other}));
    // The answer kept the dialog. This look also sends it, so the next Right is needed to have an
    // unsent change again.
    EXPECT_EQ(Line(2), "OKButton 11, 20, 42, 14\r\n");

    window.activateWindow();
    ASSERT_TRUE(waitForFocusIn(window));
    pressKeys("Right");
    // Asks nothing: with unsent changes the window simply stays.
    window.CloseUnlessChanged();
    EXPECT_TRUE(window.isVisible());
    Answer("Return");
    // With its macro closed, the window asks where the dialog should go, and the default is the
    // clipboard.
    window.Update();
    EXPECT_TRUE(QApplication::clipboard()->text().contains("OKButton 12, 20, 42, 14"));
    EXPECT_FALSE(window.IsSent()) << "the clipboard is no macro";
    Answer("Alt+D");
    EXPECT_TRUE(window.OpenUnlessChanged({.text = other}));
    EXPECT_TRUE(window.IsSent());
}

TEST_F(DialogWindowTest, AsksNothingWhereTheMacroWasRecoveredWithTheChanges) {
    window.Open({});
    pressKeys("Tab Right");
    // Differs from the unsent text by its indentation alone.
    const std::string recovered = indentedBlock(window.Unsent(), "    ");
    EXPECT_NE(recovered, "");
    // No answer is arranged, so a question would hold up the test here.
    EXPECT_TRUE(window.OpenUnlessChanged({.text = recovered}));
    EXPECT_TRUE(window.IsSent());
}

TEST_F(DialogWindowTest, HasNoFaults) {
    pressKeys("Tab Tab");  // to the last control, from where Tab leaves the canvas
    EXPECT_EQ(faultsOf(window), "");
    pressKeys("Ctrl+S");
}

}  // namespace
