#include "editor/dialog_editor/dialog_window.h"

#include <QAbstractButton>
#include <QAction>
#include <QApplication>
#include <QClipboard>
#include <QLineEdit>
#include <QMessageBox>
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
        window.send = [this](const std::string& text) {
            sent = text;
            return true;
        };
        window.show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&window));
        canvas.setFocus();
    }
    std::vector<DialogLine> Lines() {  // as the macro gets them
        window.Update();
        return DialogBlock(sent).Lines();
    }
    // Presses the keys in the question that comes next.
    static void Answer(const QString& keys) {
        QTimer::singleShot(0, [keys] {
            QWidget* question = QApplication::activeModalWidget();
            ASSERT_TRUE(question && waitForFocusIn(*question));
            pressKeys(keys);
        });
    }
    static void Discard() {  // which can be chosen only after a while
        QTimer::singleShot(0, [] {
            auto* question = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
            ASSERT_TRUE(question);
            QAbstractButton* discard = question->button(QMessageBox::Discard);
            EXPECT_TRUE(QTest::qWaitFor([&] { return discard->isEnabled(); }, 60'000));
            discard->click();
        });
    }
    std::string Line(std::size_t number) { return Lines().at(number).Source(); }

    DialogWindow window;
    DialogCanvas& canvas = *window.findChild<DialogCanvas*>();
    std::string sent;
};

TEST_F(DialogWindowTest, ShowsADialogOfAnySize) {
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
    EXPECT_EQ(Line(2), open);
}

TEST_F(DialogWindowTest, KeepsItsScaleWhenAControlMoves) {
    for (int width = 40; width < 60; width++) {
        window.Open({.text = "Begin Dialog A 200, 100\r\nText 8, 10, " + std::to_string(width) +
                             ", 8, \"Amount in Euro\"\r\nOKButton 150, 8, 42, 14\r\nEnd Dialog\r\n"});
        pressKeys("Tab");
        const QSize size = canvas.minimumSize();
        for (int step = 0; step < 4; step++) {
            pressKeys("Right");
            EXPECT_EQ(canvas.minimumSize(), size) << width;
        }
    }
}

TEST_F(DialogWindowTest, KeepsWhatIsUndoneAtOnceAndOnce) {
    std::vector<std::string> kept;
    window.keepFormer = [&](const std::string& text) { kept.push_back(text); };
    pressKeys("Tab Ctrl+C Ctrl+V Ctrl+V");
    const std::size_t count = Lines().size();
    pressKeys("Ctrl+Z");
    EXPECT_EQ(kept.size(), 1u) << "the program may be killed next";
    pressKeys("Ctrl+Z Ctrl+Y Ctrl+Y Right Ctrl+Z Ctrl+Z Ctrl+Z Right");
    ASSERT_EQ(kept.size(), 1u);
    EXPECT_EQ(DialogBlock(kept[0]).Lines().size(), count);
}

TEST_F(DialogWindowTest, KeepsControlsAndTextsThatTheMacroNeverGot) {
    struct Case {
        const char* name;
        std::function<void()> lose;
    };
    auto insert = [&](const std::string& kind) {
        for (QAction* action : window.findChildren<QAction*>())
            if (action->text().remove('&') == QString::fromStdString(kind)) return action->trigger();
        FAIL() << kind;
    };
    for (const Case& lost : {
             Case{"undone, and made longer than before",
                  [&] {
                      pressKeys("Ctrl+Z Ctrl+Z");
                      insert("ListBox");
                  }},
             Case{"undone", [&] { pressKeys("Ctrl+Z Ctrl+Z"); }},
             Case{"deleted", [&] { pressKeys("Del"); }},
             Case{"discarded with the window",
                  [&] {
                      Discard();
                      window.close();
                  }},
             Case{"discarded for another dialog",
                  [&] {
                      Discard();
                      EXPECT_TRUE(window.OpenUnlessChanged({.text = written}));
                  }},
         }) {
        SCOPED_TRACE(lost.name);
        window.show();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
        window.Open({.text = written});
        std::vector<std::string> kept;
        window.keepFormer = [&](const std::string& text) { kept.push_back(text); };
        insert("Text");
        auto& text = findControl<QLineEdit>(window, "text");
        text.setFocus();
        text.selectAll();
        typeText("call Ada at 5551234");
        pressKeys("Return");
        lost.lose();
        window.Update();
        window.Open({.text = written});
        ASSERT_EQ(kept.size(), 1u) << testing::PrintToString(kept);
        EXPECT_NE(kept[0].find("\"call Ada at 5551234\""), std::string::npos) << kept[0];
        window.keepFormer = [](const std::string&) {};
    }
}

TEST_F(DialogWindowTest, KeepsNamesThatWereUndone) {
    struct Case {
        const char *kind, *field;
    };
    for (const Case& undone :
         {Case{"Alt+I C", "name"}, Case{"Alt+I L", "array"}, Case{"Esc", "name"}, Case{"Esc", "function"}}) {
        SCOPED_TRACE(undone.field);
        window.Open({.text = written});
        std::vector<std::string> kept;
        window.keepFormer = [&](const std::string& text) { kept.push_back(text); };
        canvas.setFocus();
        pressKeys(undone.kind);
        auto& field = findControl<QLineEdit>(window, undone.field);
        field.setFocus();
        field.selectAll();
        typeText("lightsBETA1");
        pressKeys("Return Ctrl+Z Right");
        ASSERT_EQ(kept.size(), 1u) << testing::PrintToString(kept);
        EXPECT_NE(kept[0].find("lightsBETA1"), std::string::npos) << kept[0];
        window.keepFormer = [](const std::string&) {};
    }
}

TEST_F(DialogWindowTest, WhatIsTypedBehindInsertIsTheTextOfTheNewControl) {
    int keptCount = 0;
    window.keepFormer = [&](const std::string&) { keptCount++; };
    pressKeys("Alt+I C");
    typeText("Lights");
    pressKeys("Return Alt+I E");
    typeText("street");
    pressKeys("Return");
    EXPECT_EQ(keptCount, 0) << "nobody misses what a new one says";
    window.keepFormer = [](const std::string&) {};
    EXPECT_NE(Line(4).find("\"Lights\", .lights"), std::string::npos) << sent;
    EXPECT_NE(Line(5).find(".street"), std::string::npos) << sent;
}

TEST_F(DialogWindowTest, AStrayLetterReplacesNoTextOrName) {
    pressKeys("Tab Tab");
    typeText("s");
    pressKeys("Ctrl+A");
    typeText("x");
    EXPECT_TRUE(canvas.hasFocus());
    EXPECT_EQ(Line(3), "Text 10, 40, wide, 8, \"Hello\"\r\n");
    EXPECT_EQ(Line(2), "OKButton 10, 20, 42, 14\r\n");
    pressKeys("Alt+I C Right");
    typeText("Lihgts");
    pressKeys("Escape Escape");  // out of the field
    typeText("Lights");
    pressKeys("Return");
    typeText("On");
    EXPECT_NE(Line(4).find("\"Lights\", .lights"), std::string::npos) << sent;
}

TEST_F(DialogWindowTest, NothingIsTypedIntoTheDialogWhenTheControlOfAFieldIsGone) {
    for (const char* way : {"Cu&t", "&Delete", "&Undo"}) {
        for (const char* field : {"width", "text", "x", "kinds"}) {
            pressKeys("Alt+I C");
            findControl<QWidget>(window, field).setFocus();
            const std::string before = Line(0);
            for (QAction* action : window.findChildren<QAction*>())
                if (action->text() == way) action->trigger();
            EXPECT_TRUE(canvas.hasFocus()) << way << ' ' << field;
            typeText("2027");
            EXPECT_EQ(Lines().size(), 5u);
            EXPECT_NE(Line(0).find("100, "), std::string::npos) << sent;
            EXPECT_NE(Line(0).find("\"Order\""), std::string::npos) << sent;
        }
    }
}

TEST_F(DialogWindowTest, TellsWhatItDoesNotPaste) {
    const auto toldOf = [&](const char* lines) {
        window.statusBar()->clearMessage();
        QApplication::clipboard()->setText(lines);
        pressKeys("Ctrl+V");
        return window.statusBar()->currentMessage().toStdString();
    };
    EXPECT_EQ(toldOf("Begin Dialog B 9, 9\n\n  CheckBox 8, 50, 50, 10, \"Has\", .a\nEnd Dialog\n"), "");
    EXPECT_EQ(toldOf("CheckBok 8, 40, 50, 10, \"Signed\", .b\n' new\nCheckBox 8, 50, 50, 10, \"Has\", .c\n"),
              "Not pasted, as it is no control: CheckBok 8, 40, 50, 10, \"Signed\", .b; ' new");
    EXPECT_EQ(Lines().size(), 7u);
}

TEST_F(DialogWindowTest, KeysMoveSizeAndUndo) {
    pressKeys("Tab Right Ctrl+Down Shift+Left");
    EXPECT_EQ(Line(2), "OKButton 11, 28, 41, 14\r\n");
    pressKeys("Ctrl+Z Ctrl+Z");
    EXPECT_EQ(Line(2), "OKButton 11, 20, 42, 14\r\n");
    pressKeys("Ctrl+Y Ctrl+S");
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
    EXPECT_GT(Lines()[2].Number(Measure::x), 10);
    EXPECT_EQ(Lines()[2].Number(Measure::y), 20);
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
    EXPECT_FALSE(findControl<QWidget>(window, "width").isEnabled());

    window.Open({.text = "Begin Dialog Begun\r\nEnd Dialog\r\n"});
    EXPECT_FALSE(window.IsSent()) << "its macro doesn't compile";
    text.setFocus();
    typeText("Order");
    pressKeys("Return");
    findControl<QWidget>(window, "width").setFocus();
    pressKeys("Up");
    EXPECT_EQ(Line(0), "Begin Dialog Begun 201, 100, \"Order\"\r\n");
    pressKeys("Ctrl+Z Ctrl+Z");
    EXPECT_EQ(Line(0), "Begin Dialog Begun 200, 100\r\n");
}

TEST_F(DialogWindowTest, TellsWhatTheMacroHasToFollow) {
    pressKeys("Tab");
    auto& name = findControl<QLineEdit>(window, "name");
    for (const char* entered : {"fine", "1st"}) {
        name.setFocus();
        name.selectAll();
        typeText(entered);
        pressKeys("Return");
        EXPECT_EQ(name.text(), entered);
        EXPECT_EQ(canvas.hasFocus(), *entered == 'f');
        EXPECT_TRUE(window.statusBar()->currentMessage().contains(*entered == 'f' ? "fine" : "letter"));
    }
    pressKeys("Home Delete");  // the text stays to be corrected
    pressKeys("Return");
    EXPECT_EQ(Lines()[2].Name(), "st");
    name.setFocus();
    typeText(" 2");
    pressKeys("Return Ctrl+S");
    EXPECT_TRUE(window.statusBar()->currentMessage().contains("but without"));
    pressKeys("Escape");
    EXPECT_EQ(name.text(), "st");
    pressKeys("Escape Right");
    EXPECT_EQ(window.statusBar()->currentMessage(), "");
    window.Update();
}

TEST_F(DialogWindowTest, RefusedTextsWaitInTheirFieldsWhileAnotherControlIsChosen) {
    auto& name = findControl<QLineEdit>(window, "name");
    name.setFocus();
    name.selectAll();
    typeText("member since");
    const std::string kept = window.Unsent();
    canvas.setFocus();
    pressKeys("Tab");
    EXPECT_EQ(name.text(), "");
    EXPECT_EQ(window.Unsent(), kept);
    EXPECT_EQ(DialogBlock(kept).Lines()[1].Statement(), "' The dialog can't have this text: member since");
    pressKeys("Escape");
    EXPECT_EQ(name.text(), "member since");
    Answer("Return");  // it would be lost
    EXPECT_FALSE(window.close());
}

TEST_F(DialogWindowTest, EscapeLeavesAFieldBesideOneWithARefusedText) {
    auto& name = findControl<QLineEdit>(window, "name");
    name.setFocus();
    name.selectAll();
    typeText("1st");
    pressKeys("Tab Escape");
    EXPECT_TRUE(canvas.hasFocus());
    EXPECT_EQ(name.text(), "1st");
}

TEST_F(DialogWindowTest, UndoInAFieldWithARefusedTextLeavesTheDialogAsItIs) {
    pressKeys("Alt+I Return");
    const std::string dialog = window.Unsent();
    auto& name = findControl<QLineEdit>(window, "name");
    const QString former = name.text();
    name.setFocus();
    name.selectAll();
    typeText("1st");
    pressKeys("Return Ctrl+Z");
    EXPECT_EQ(name.text(), former);
    EXPECT_EQ(window.Unsent(), dialog);
}

TEST_F(DialogWindowTest, KeepsRefusedTextsThatAreTakenBack) {
    std::string kept;
    window.keepFormer = [&](const std::string& text) { kept += text; };
    pressKeys("Alt+I Return");
    auto& name = findControl<QLineEdit>(window, "name");
    name.setFocus();
    name.selectAll();
    typeText("joined at the concert in Graz");
    pressKeys("Return Ctrl+Z");
    EXPECT_NE(name.text(), "joined at the concert in Graz");
    pressKeys("Ctrl+Y");
    EXPECT_EQ(name.text(), "joined at the concert in Graz");
    pressKeys("Return");
    canvas.setFocus();
    pressKeys("Delete");
    EXPECT_NE(kept.find("joined at the concert in Graz"), std::string::npos) << kept;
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
        typeText("1st");
        pressKeys("Return");
    }
    canvas.setFocus();
    pressKeys("Shift+Tab");
    name.setFocus();
    pressKeys("Ctrl+Z");
    EXPECT_EQ(name.text(), "red");
}

TEST_F(DialogWindowTest, TakesNoRefusedTextForThatOfTheControlChosenNext) {
    window.Open({.text = "Begin Dialog A 200, 100\r\n"
                         "CheckBox 8, 8, 60, 8, \"Member\", .memberSince\r\nEnd Dialog\r\n"});
    std::string kept;
    window.keepFormer = [&](const std::string& text) { kept += text; };
    auto& name = findControl<QLineEdit>(window, "name");
    name.setFocus();
    name.selectAll();
    name.insert("Next");
    pressKeys("Return");
    canvas.setFocus();
    pressKeys("Tab Escape");
    EXPECT_EQ(name.text(), "Next");
    EXPECT_EQ(kept, "") << "nothing was taken out";
}

TEST_F(DialogWindowTest, KeepsATextThatMacrosCantHoldInItsField) {
    auto& text = findControl<QLineEdit>(window, "text");
    text.setFocus();
    text.selectAll();
    text.insert("Имя клиента");
    pressKeys("Return");
    EXPECT_EQ(window.statusBar()->currentMessage(),
              "Remove these characters, since macros can't hold them: Имяклиента");
    EXPECT_EQ(text.text(), "Имя клиента");
    EXPECT_EQ(Lines()[0].Text(), "Order");
}

TEST_F(DialogWindowTest, LeavesOutWhatNobodySeesInAPastedText) {
    auto& text = findControl<QLineEdit>(window, "text");
    text.setFocus();
    text.selectAll();
    text.insert(QString("Cus") + QChar(0x200b) + "tomer");
    pressKeys("Return");
    EXPECT_EQ(Lines()[0].Text(), "Customer");
}

TEST_F(DialogWindowTest, GoesOnTypingBehindAnItemThatMacrosCantHold) {
    pressKeys("Alt+I L Return");
    typeText("red");
    auto& items = findControl<QPlainTextEdit>(window, "items");
    items.insertPlainText("Ω");
    pressKeys("Ctrl+S BackSpace");
    typeText("dish");
    pressKeys("Ctrl+S");
    EXPECT_NE(sent.find("\"reddish\""), std::string::npos) << sent;
}

TEST_F(DialogWindowTest, PastedLineEndsBecomeBlanks) {
    auto& text = findControl<QLineEdit>(window, "text");
    for (const auto& [pasted, typed, shown] :
         {std::tuple("Bring a towel\n", "and a cap", "Bring a towel and a cap"),
          {"\r\none\r\ntwo\n", "", "one two"}}) {
        text.setFocus();
        text.selectAll();
        text.insert(pasted);
        typeText(typed);
        EXPECT_NE(window.Unsent().find(shown), std::string::npos) << window.Unsent();
        pressKeys("Return");
        EXPECT_EQ(text.text(), shown);
        EXPECT_EQ(Lines()[0].Text(), shown);
    }
}

TEST_F(DialogWindowTest, ClosingAsksAboutATextThatIsStillBeingTyped) {
    auto& text = findControl<QLineEdit>(window, "text");
    text.setFocus();
    text.insert(QChar(0x3a9));  // no macro can hold it
    pressKeys("Return");
    text.setFocus();
    text.selectAll();
    typeText("New");
    Answer("Alt+U");
    EXPECT_TRUE(window.close());
    EXPECT_NE(sent.find("\"New\""), std::string::npos) << sent;
}

TEST_F(DialogWindowTest, TheMacroEditorKnowsWhatIsStillBeingTyped) {
    std::string unsent, copy;
    window.keepUnsent = [&](const std::string& text) { unsent = text; };
    window.keepCopy = [&](const std::string& text, const std::string&) { return copy = text, true; };
    findControl<QLineEdit>(window, "text").setFocus();
    typeText("s");
    EXPECT_NE(unsent.find("\"Orders\""), std::string::npos) << unsent;
    EXPECT_EQ(copy, unsent);
    pressKeys("BackSpace");
    EXPECT_EQ(unsent, "");
    typeText("s");
    window.CloseUnlessChanged();
    typeText("!");
    EXPECT_NE(copy.find("\"Orders!\""), std::string::npos) << "nobody else knows it now: " << copy;
    window.BelievePut(copy);
    EXPECT_TRUE(window.IsSent());
    EXPECT_EQ(window.Unsent(), "");
}

TEST_F(DialogWindowTest, UndoWorksInAFieldToo) {
    auto& text = findControl<QLineEdit>(window, "text");
    text.setFocus();
    text.selectAll();
    typeText("Now");
    pressKeys("Ctrl+Z");
    EXPECT_EQ(text.text(), "Order");
    pressKeys("Ctrl+Y");
    EXPECT_EQ(text.text(), "Now");
    EXPECT_EQ(Lines()[0].Text(), "Now");
    findControl<QWidget>(window, "width").setFocus();
    pressKeys("Up Ctrl+Z");
    EXPECT_EQ(Lines()[0].Number(Measure::width), 100);
}

TEST_F(DialogWindowTest, EscapeBringsTheFormerTextBackAndThenLeavesTheField) {
    pressKeys("Alt+I L Return");
    typeText("red");
    pressKeys("Return");
    typeText("blue");
    pressKeys("Ctrl+Return");
    struct Case {
        const char *field, *property, *typed;
    };
    for (const Case& field :
         {Case{"name", "text", "other"}, Case{"items", "plainText", "green"}, Case{"width", "text", "123"}}) {
        auto& shown = findControl<QWidget>(window, field.field);
        shown.setFocus();
        const QVariant before = shown.property(field.property);
        const std::string dialog = window.Unsent();
        pressKeys("Ctrl+A");
        typeText(field.typed);
        EXPECT_EQ(shown.property(field.property).toString(), field.typed);
        pressKeys("Escape");
        EXPECT_EQ(shown.property(field.property), before) << field.field;
        EXPECT_TRUE(shown.hasFocus());
        if (!qobject_cast<QSpinBox*>(&shown)) {
            pressKeys("Ctrl+Z");
            EXPECT_EQ(shown.property(field.property).toString(), field.typed);
            pressKeys("Ctrl+Y");
            EXPECT_EQ(shown.property(field.property), before) << field.field;
        }
        pressKeys("Escape");
        EXPECT_TRUE(canvas.hasFocus()) << field.field;
        EXPECT_EQ(window.Unsent(), dialog);
    }
}

TEST_F(DialogWindowTest, ReturnInTheListOfControlsEditsTheTextOfTheChosenOne) {
    findControl<QWidget>(window, "controls").setFocus();
    pressKeys("Down Return");
    EXPECT_TRUE(findControl<QWidget>(window, "name").hasFocus() ||
                findControl<QWidget>(window, "text").hasFocus());
}

TEST_F(DialogWindowTest, KeepsWhatIsTypedOverInItsField) {
    struct Case {
        const char *kind, *field, *typed, *end;
    };
    for (const Case& field : {Case{"Alt+I T", "text", "call Ada at 5551234", "Return"},
                              Case{"Alt+I L", "items", "Ada Lovelace\nCharles Babbage", "Ctrl+Return"}}) {
        SCOPED_TRACE(field.field);
        window.Open({.text = written});
        std::vector<std::string> kept;
        window.keepFormer = [&](const std::string& text) { kept.push_back(text); };
        canvas.setFocus();
        pressKeys(field.kind);
        pressKeys("Return");
        for (const QString& line : QString(field.typed).split('\n')) {
            typeText(line);
            if (!QString(field.typed).endsWith(line)) pressKeys("Return");
        }
        pressKeys("Ctrl+A");
        typeText("x");
        auto typed = [&] {
            auto& shown = findControl<QWidget>(window, field.field);
            return shown.property(*field.field == 't' ? "text" : "plainText").toString();
        };
        EXPECT_EQ(typed(), "x");
        ASSERT_EQ(kept.size(), 1u) << testing::PrintToString(kept);
        const std::string end = QString(field.typed).split(' ').back().toStdString();
        EXPECT_NE(kept[0].find(end), std::string::npos) << kept[0];
        pressKeys("Ctrl+Z");
        EXPECT_EQ(typed(), field.typed);
        pressKeys("Ctrl+Y");
        pressKeys(field.end);
        EXPECT_EQ(typed(), "x");
        if (QString(field.field) == "items") {
            pressKeys("Ctrl+Z");
            EXPECT_EQ(typed(), field.typed) << "also behind the field";
        }
        window.keepFormer = [](const std::string&) {};
    }
}

TEST_F(DialogWindowTest, GoesOnTypingItemsBehindAnUpdate) {
    pressKeys("Alt+I L Return");
    typeText("red");
    pressKeys("Return Ctrl+S");
    typeText("blue");
    pressKeys("Ctrl+S");
    EXPECT_NE(sent.find("\"red\" + Chr$(9) + \"blue\""), std::string::npos) << sent;
    pressKeys("Ctrl+Return Shift+Tab Tab");
    typeText("ish");
    pressKeys("Ctrl+S");
    EXPECT_NE(sent.find("\"red\" + Chr$(9) + \"blueish\""), std::string::npos) << sent;
}

TEST_F(DialogWindowTest, KeepsTheArrayOfAListWithoutItems) {
    const std::string list = "ListBox 10, 40, 80, 40, reasons, .reason\r\n";
    window.Open({.text = "Begin Dialog A 200, 100\r\n" + list + "OKButton 150, 8, 42, 14\r\nEnd Dialog\r\n"});
    canvas.setFocus();
    pressKeys("Tab");
    for (const char* typed : {"", "nothing of it"}) {
        findControl<QWidget>(window, "items").setFocus();
        typeText(typed);
        pressKeys("Ctrl+A Delete Return Ctrl+Return");
        EXPECT_EQ(Line(1), list);
    }
}

TEST_F(DialogWindowTest, DrawsWithTheKeyboardAlone) {
    window.Open({.text = ""});
    pressKeys("Alt+I T Return");
    typeText("&Who:");
    pressKeys("Return Alt+I E Tab Shift+Tab Ctrl+S");
    EXPECT_EQ(sent,
              "Begin Dialog UserDialog 200, 100, \"Dialog\"\r\n"
              "    Text 8, 10, 60, 8, \"&Who:\"\r\n"
              "    TextBox 72, 8, 80, 12, .who\r\n"
              "    OKButton 106, 80, 42, 14\r\n"
              "    CancelButton 152, 80, 42, 14\r\n"
              "End Dialog\r\n");
}

TEST_F(DialogWindowTest, ABandChoosesSeveralControls) {
    QPoint start = canvas.PixelsOf({2, 12, 1, 1}).topLeft(), end = canvas.PixelsOf({40, 44, 1, 1}).center();
    QTest::mousePress(&canvas, Qt::LeftButton, {}, start);
    QTest::mouseMove(&canvas, end);
    QTest::mouseRelease(&canvas, Qt::LeftButton, {}, end);
    pressKeys("Ctrl+C Right");
    EXPECT_EQ(Line(2), "OKButton 11, 20, 42, 14\r\n");
    EXPECT_EQ(Line(3), "Text 11, 40, wide, 8, \"Hello\"\r\n");
    EXPECT_EQ(QApplication::clipboard()->text(),
              "OKButton 10, 20, 42, 14\nText 10, 40, wide, 8, \"Hello\"\n");
}

TEST_F(DialogWindowTest, WhatWasNotSentStays) {
    pressKeys("Tab Right");
    const std::string other = "Begin Dialog A 50, 50\r\nOKButton 1, 1, 9, 9\r\nEnd Dialog\r\n";
    Answer("Escape");
    EXPECT_FALSE(window.OpenUnlessChanged({.text = other}));
    Answer("Alt+K");
    EXPECT_TRUE(window.OpenUnlessChanged({.text = written}));
    EXPECT_EQ(Line(2), "OKButton 11, 20, 42, 14\r\n");

    window.activateWindow();
    ASSERT_TRUE(waitForFocusIn(window));
    pressKeys("Right");
    window.send = [](const std::string&) { return false; };
    Answer("Return");
    window.Update();
    EXPECT_FALSE(window.IsSent()) << "the clipboard is no macro";
    Answer("Alt+P");
    EXPECT_TRUE(window.OpenUnlessChanged({.text = other}));
    EXPECT_TRUE(QApplication::clipboard()->text().contains("OKButton 12, 20, 42, 14"));
    EXPECT_TRUE(window.IsSent());

    std::string copy;
    window.keepCopy = [&](const std::string& text, const std::string&) { return copy = text, true; };
    window.activateWindow();
    ASSERT_TRUE(waitForFocusIn(window));
    pressKeys("Tab Right");
    window.CloseUnlessChanged();
    EXPECT_TRUE(window.isVisible());
    Answer("Return");
    EXPECT_TRUE(window.close());
    EXPECT_NE(copy, "") << "the next macro editor has to find it";
}

TEST_F(DialogWindowTest, StaysOpenWhereThereIsNoRoomForTheChangesThatItWasToKeep) {
    pressKeys("Tab Right");
    window.CloseUnlessChanged();
    window.keepCopy = [](const std::string&, const std::string&) { return false; };
    bool isTold = false;
    QTimer user;
    QObject::connect(&user, &QTimer::timeout, &user, [&] {
        auto* box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
        if (!box) return;
        QAbstractButton* keep = box->button(QMessageBox::Save);
        isTold |= !keep;
        keep ? keep->click() : box->reject();
    });
    user.start(10);
    EXPECT_FALSE(window.close());
    EXPECT_TRUE(isTold);
    EXPECT_TRUE(QApplication::clipboard()->text().contains("OKButton 11, 20, 42, 14"));
}

TEST_F(DialogWindowTest, AsksNothingWhereTheMacroWasRecoveredWithTheChanges) {
    window.Open({});
    pressKeys("Tab Right");
    const std::string recovered = indentedBlock(window.Unsent(), "    ");
    EXPECT_NE(recovered, "");
    EXPECT_TRUE(window.OpenUnlessChanged({.text = recovered}));
    EXPECT_TRUE(window.IsSent());
}

TEST_F(DialogWindowTest, GoesOnInTheMacroThatWasRecoveredWithFormerChanges) {
    window.Open({});
    window.send = [](const std::string&) { return true; };
    pressKeys("Tab Right");
    const std::string recovered = window.Unsent();
    window.CloseUnlessChanged();
    pressKeys("Right");
    const std::string later = window.Unsent();
    Answer("Return");
    EXPECT_TRUE(window.OpenUnlessChanged({.text = recovered}));
    EXPECT_EQ(window.Unsent(), later);
}

TEST_F(DialogWindowTest, HasNoFaults) {
    pressKeys("Tab Tab");  // to the last control, from where Tab leaves the canvas
    EXPECT_EQ(faultsOf(window), "");
    pressKeys("Ctrl+S");
}

}  // namespace
