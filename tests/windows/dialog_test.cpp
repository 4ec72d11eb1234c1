/*
 * Tests the dialogs of the window library as an engine would use them: open one, let keys or
 * clicks arrive, then take the reports and ask for the state of its controls. Most tests start
 * from everyKind, whose controls are known by the numbers in Id, and compare the text that Reports
 * makes. Others cover input that is held back, owners, layout at different sizes, and dialogs
 * opened from other threads. Reports and the calls that take number concern the dialog opened
 * last, so a second Open moves them on to the new one.
 */
#include <QApplication>
#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QRadioButton>
#include <QScreen>
#include <QTest>
#include <QToolTip>
#include <QWindow>
#include <atomic>
#include <thread>

#include "platform/spelled_names.h"
#include "windows/dialog_fixture.h"
#include "windows/window_numbers.h"
#include "windows_tools/find_control.h"
#include "windows_tools/keys.h"
#include "windows_tools/wheel.h"
#include "windows_tools/window_check.h"

namespace {

// Counts on from 11: grey is 12, one 13, two 14, list 16, open 17, drop 18, more 19 and ok 20. The
// expected reports and the object names contain these numbers, so a new entry in the middle would
// shift them.
enum Id : uint16_t { cancel = 2, name = 11, grey, one, two, other, list, open, drop, more, ok };

// The order of the controls matters: a label or group box names what follows it, and Tab goes from
// one to the next. The check box stands between the two options on purpose, since the arrow keys
// must still treat these as one group.
std::vector<ORX_CONTROL> everyKind() {
    std::vector<ORX_CONTROL> controls = {
        control(ORX_LABEL, 30, {8, 8, 60, 8}, "&Name:"),
        control(ORX_TEXT_BOX, name, {74, 6, 60, 12}, "old"),
        control(ORX_GROUP_BOX, 31, {4, 22, 66, 40}, "&Group"),
        control(ORX_OPTION_BUTTON, one, {8, 32, 50, 10}, "&One"),
        control(ORX_CHECK_BOX, grey, {74, 24, 60, 10}, "&Check"),
        control(ORX_OPTION_BUTTON, two, {8, 44, 50, 10}, "T&wo"),
        listControl(ORX_LIST_BOX, list, {8, 66, 60, 40}),
        listControl(ORX_COMBO_BOX, open, {74, 66, 60, 40}, -1, ORX_CONTROL_LIST_OPEN),
        listControl(ORX_COMBO_BOX, drop, {140, 66, 60, 40}, 1, ORX_CONTROL_LIST_ONLY),
        control(ORX_PUSH_BUTTON, more, {8, 112, 36, 14}, "&More"),
        control(ORX_OK_BUTTON, ok, {52, 112, 36, 14}, "OK", ORX_CONTROL_DEFAULT),
        control(ORX_CANCEL_BUTTON, cancel, {96, 112, 36, 14}, "Cancel"),
    };
    // Index 4 is the check box, which starts in its third state, neither on nor off. The index has
    // to follow if a line is added above it.
    controls[4].value = -1;
    return controls;
}

TEST_F(DialogTest, ReportsWhatTheUserDoes) {
    QDialog& dialog = Open(everyKind(), 210, 132);
    EXPECT_EQ(dialog.focusWidget()->accessibleName(), "Name");
    // Opening a dialog and giving it its first focus is not reported.
    EXPECT_EQ(Reports(), "");
    struct Step {
        const char* keys;
        const char* reports;
    };
    // Each step starts from the state that the one before it left. A focus report carries the
    // value of the control that gets the focus and the text of the one that loses it: "focus 12 =
    // -1 (&One)" means that the check box is in its third state and option One was left. The first
    // A replaces "old", which was selected. Return reports the default button, 20, until another
    // button, 19, has the focus.
    const Step steps[] = {
        {"A Tab", "focus 13 = 0 (a)"},
        {"Space", "clicked 13 = 1"},
        {"Down", "focus 14 = 0 (&One), clicked 14 = 1"},
        {"Down", "focus 13 = 0 (T&wo), clicked 13 = 1"},  // round the group
        {"Tab", "focus 12 = -1 (&One)"},
        {"Space", "clicked 12 = 0"},
        {"Space", "clicked 12 = 1"},
        {"Space", "clicked 12 = -1"},
        {"Tab", "focus 16 = -1 (&Check)"},
        {"Down", "selected 16 = 0"},
        {"End", "selected 16 = 2"},
        {"Tab", "focus 17 = -1 (three)"},
        {"Down", "selected 17 = 0"},
        {"Tab", "focus 18 = 1 (one)"},
        {"Down", "selected 18 = 2"},
        {"Return", "return 20 = 0"},
        {"Tab", "focus 19 = 0 (three)"},
        {"Return", "return 19 = 0"},
        {"Space", "clicked 19 = 0"},
        {"Escape", "clicked 2 = 0"},
        {"Alt+N", "focus 11 = 0 (&More)"},
        {"Alt+G", "focus 13 = 1 (a)"},  // the option that is checked
        {"Alt+M", "focus 19 = 0 (&One), clicked 19 = 0"},
    };
    for (const Step& step : steps) {
        pressKeys(step.keys);
        EXPECT_EQ(Reports(), step.reports) << step.keys;
    }
}

// Item 1 of 0 to 2 is selected here, so the wheel could move the selection either way if the list
// took it.
TEST_F(DialogTest, ListsStayAsTheyAreWhenTheWheelPassesThem) {
    QDialog& dialog = Open(everyKind(), 210, 132);
    // Handles what is left from opening, so that only the wheel can cause a report below.
    ASSERT_EQ(Reports(), "");
    turnWheelOver(findControl<QWidget>(dialog, QString::number(drop)));
    EXPECT_EQ(Reports(), "");
}

TEST_F(DialogTest, ListsGoOnFromWhatIsThere) {
    const QDialog& dialog =
        Open({control(ORX_TEXT_BOX, name, {4, 4, 60, 12}), listControl(ORX_COMBO_BOX, drop, {4, 20, 60, 40}),
              listControl(ORX_COMBO_BOX, open, {4, 64, 60, 40}, -1, ORX_CONTROL_LIST_OPEN),
              listControl(ORX_LIST_BOX, list, {74, 4, 60, 90}, 1)});
    for (uint16_t id : {drop, open}) {
        // The text comes from the engine, not from a choice in the list. Down must still find
        // "two" among the items and go on to "three", instead of starting at "one".
        windows.setText(number, id, "two");
        windows.setFocus(number, id);
        pressKeys("Down");
        EXPECT_STREQ(windows.getText(number, id), "three") << id;
    }
    auto& items = findControl<QListWidget>(dialog, QString::number(list));
    const QPoint belowThem(5, items.viewport()->height() - 3);
    // Makes sure that the point is really empty; a click on an item would prove nothing.
    ASSERT_FALSE(items.indexAt(belowThem).isValid());
    QTest::mouseClick(items.viewport(), Qt::LeftButton, {}, belowThem);
    // A click below the items leaves the selection alone.
    EXPECT_EQ(windows.getValue(number, list, ORX_CONTROL_VALUE), 1);
}

// The dialog has only buttons and a label, so a letter needs no Alt, and "No" needs no ampersand
// to be found by N.
TEST_F(DialogTest, BoxesAnswerToLetters) {
    Open({control(ORX_LABEL, 30, {4, 4, 60, 8}, "Sure?"),
          control(ORX_PUSH_BUTTON, one, {4, 20, 36, 14}, "Yes"),
          control(ORX_PUSH_BUTTON, two, {44, 20, 36, 14}, "No")});
    // Drops whatever opening brought, so that the click stands alone.
    Reports();
    pressKeys("N");
    EXPECT_EQ(Reports(), "clicked " + std::to_string(two) + " = 0");
}

TEST_F(DialogTest, DoesNotReportWhatTheEngineChanges) {
    Open(everyKind(), 210, 132);
    windows.setText(number, name, "new");
    // The order counts: one is set before two, and each is checked right after it is set. Setting
    // two then clears one, as the line after the loop expects.
    for (uint16_t id : {grey, one, two, list, open, drop}) {
        EXPECT_TRUE(windows.setValue(number, id, ORX_CONTROL_VALUE, 1)) << id;
        EXPECT_EQ(windows.getValue(number, id, ORX_CONTROL_VALUE), 1) << id;
    }
    EXPECT_EQ(windows.getValue(number, one, ORX_CONTROL_VALUE), 0) << "excluded by the other option";
    // There are three items, so 2 is the last valid value; the refused 3 leaves item 1 selected.
    EXPECT_FALSE(windows.setValue(number, list, ORX_CONTROL_VALUE, 3));
    // New items cancel the selection, even though the old value 1 would fit the new list as well.
    windows.setItems(number, drop, "four\0five", 2);
    EXPECT_EQ(windows.getValue(number, drop, ORX_CONTROL_VALUE), -1);
    EXPECT_TRUE(windows.setFocus(number, list));
    EXPECT_FALSE(windows.setFocus(number, 30)) << "a label";
    windows.setValue(number, open, ORX_CONTROL_ENABLED, 0);
    windows.setValue(number, drop, ORX_CONTROL_VISIBLE, 0);
    // Disabled and hidden controls refuse the focus, just as the label does.
    EXPECT_FALSE(windows.setFocus(number, open));
    EXPECT_FALSE(windows.setFocus(number, drop));
    // Qt has to take the focus from a control that is disabled, and even this move must not be
    // reported.
    windows.setValue(number, list, ORX_CONTROL_ENABLED, 0);  // had the focus
    EXPECT_EQ(Reports(), "");
    // A disabled list still tells its selected item.
    EXPECT_STREQ(windows.getText(number, list), "two");
    EXPECT_STREQ(windows.getText(number, name), "new");
}

TEST_F(DialogTest, TakesNoCharactersThatMacrosLack) {
    const QDialog& dialog =
        Open({control(ORX_TEXT_BOX, name, {4, 4, 60, 12}),
              listControl(ORX_COMBO_BOX, open, {4, 20, 60, 40}, -1, ORX_CONTROL_LIST_OPEN),
              listControl(ORX_COMBO_BOX, drop, {4, 64, 60, 40})});
    // Combo boxes that can be edited contain a QLineEdit too, so the loop reaches all three
    // controls.
    for (auto* edit : dialog.findChildren<QLineEdit*>()) {
        // Macros have one byte for each character. The Greek letter has none there and turns into
        // a question mark, while é stays as E9.
        edit->insert(QChar(0x3a9));
        edit->insert(QChar(0xe9));
    }
    for (uint16_t id : {name, open, drop}) EXPECT_STREQ(windows.getText(number, id), "?\xe9") << id;
}

TEST_F(DialogTest, GivesNamesOfFilesBackWhateverTheirLetters) {
    // The folder has Greek letters, which typed text would lose. A name that came from the engine
    // must keep its exact bytes, or the macro could no longer find the file.
    const std::string folder = platform::nameFromUtf8("/\u0395\u03b9"), below = folder + "/x";
    const QDialog& dialog = Open({control(ORX_TEXT_BOX, name, {4, 4, 60, 12}, folder.c_str()),
                                  control(ORX_COMBO_BOX, open, {4, 20, 60, 40}, "", ORX_CONTROL_LIST_OPEN),
                                  control(ORX_COMBO_BOX, drop, {4, 64, 60, 40})});
    // The name gets into each control in another way: with the dialog, by setText, and as a chosen
    // item.
    windows.setText(number, open, folder.c_str());
    windows.setItems(number, drop, folder.c_str(), 1);
    windows.setValue(number, drop, ORX_CONTROL_VALUE, 0);
    for (auto* edit : dialog.findChildren<QLineEdit*>()) {
        // Moves the cursor to the end without selecting; with text selected, the insertion would
        // replace the name instead of adding to it.
        edit->end(false);
        edit->insert("/x");
    }
    for (uint16_t id : {name, open, drop}) EXPECT_EQ(windows.getText(number, id), below) << id;
}

TEST_F(DialogTest, KeepsInputBackAndLosesNone) {
    const QDialog& dialog = Open(everyKind(), 210, 132);
    // From here on keys are kept, not lost: neither the text nor the focus changes until input is
    // let through again.
    windows.holdInput(number, 1);
    typeText("xy");
    pressKeys("Tab Space Alt+N");
    typeText("Z");
    EXPECT_EQ(Reports(), "");
    EXPECT_STREQ(windows.getText(number, name), "old");
    windows.holdInput(number, 0);

    // Each turn ends with the first report, so that the engine sees the dialog as it was then.
    ORX_REPORT report;
    // This turn plays the keys up to the first Tab: "xy" replaces "old", and the focus goes to
    // option 13.
    windows.handleEvents(0);
    ASSERT_TRUE(windows.takeReport(number, &report));
    EXPECT_EQ(report.control, one);
    EXPECT_STREQ(report.text, "xy");
    // The Space after that Tab is still waiting, so the option isn't checked yet.
    EXPECT_FALSE(findControl<QRadioButton>(dialog, "13").isChecked());
    // The rest follows in its old order: Space checks the option, Alt+N goes back to the text box,
    // and Z replaces "xy" there.
    EXPECT_EQ(Reports(), "clicked 13 = 1, focus 11 = 0 (&One)");
    EXPECT_STREQ(windows.getText(number, name), "Z");
}

// Here the loop of Qt runs instead of handleEvents. A pressed button may make the engine change or
// close the dialog, so later keys have to wait until that report is taken.
TEST_F(DialogTest, WaitsForAPressedButtonToBeTakenInTheLoopOfAHost) {
    Open(everyKind(), 210, 132);
    pressKeys("A Tab Return Tab");  // no turn of the engine
    QCoreApplication::processEvents();
    ORX_REPORT report;
    ASSERT_TRUE(windows.takeReport(number, &report));
    EXPECT_EQ(report.kind, ORX_REPORT_FOCUS);
    ASSERT_TRUE(windows.takeReport(number, &report));
    EXPECT_EQ(report.kind, ORX_REPORT_RETURN);
    // The second Tab is held back behind Return, so there is no third report yet.
    EXPECT_FALSE(windows.takeReport(number, &report));
    // With the report of Return taken, the next turn of the loop lets the Tab through, and the
    // focus moves on to the check box.
    QCoreApplication::processEvents();
    ASSERT_TRUE(windows.takeReport(number, &report));
    EXPECT_EQ(report.control, grey);
}

TEST_F(DialogTest, IsSoundAtEveryFontSize) {
    // The pointer hands each dialog over to the check, which may destroy it, while its number
    // stays among those that the fixture closes at the end.
    const auto make = [&] { return std::unique_ptr<QWidget>(&Open(everyKind(), 210, 132)); };
    EXPECT_EQ(faultsAtAllFontSizes(make), "");
}

TEST_F(DialogTest, GrowsUntilItsCaptionsFit) {
    const char* caption = "A caption that is far too long for its button";
    QDialog& dialog = Open({control(ORX_PUSH_BUTTON, more, {4, 4, 120, 14}, caption, ORX_CONTROL_DEFAULT),
                            control(ORX_TEXT_BOX, name, {4, 24, 60, 12})},
                           128, 40);
    EXPECT_EQ(faultsOf(dialog), "");
    // Pixels for each unit of the dialog, from the button that is 120 units wide. If it became 300
    // pixels wide, the growth would be 2.5 and the text box of 60 units would have to measure 150,
    // so everything grows by the same factor.
    const double growth = findControl<QWidget>(dialog, "19").width() / 120.0;
    EXPECT_NEAR(findControl<QWidget>(dialog, "11").width(), 60 * growth, 1);
}

TEST_F(DialogTest, KeepsItsCaptionsWholeWhereTheScreenIsTooLow) {
    // A screen with 900 usable pixels gives a dialog of 600 units, which no longer fits once a
    // unit takes more than 1.5 pixels.
    const int height = QApplication::primaryScreen()->availableSize().height() * 2 / 3;  // in its units
    QDialog& dialog = Open({control(ORX_LABEL, 30, {8, 10, 60, 8}, "Name of the school"),
                            control(ORX_CHECK_BOX, grey, {8, 44, 80, 10}, "Pays once for the whole class"),
                            control(ORX_OK_BUTTON, ok, {100, height - 20, 42, 14}, "OK")},
                           200, height);
    EXPECT_EQ(faultsOf(dialog), "");
}

TEST_F(DialogTest, ShowsAmpersandsAsItsCaptionsMeanThem) {
    QDialog& dialog = Open({control(ORX_LABEL, 11, {4, 4, 80, 8}, "Fish && chips"),
                            control(ORX_LABEL, 12, {4, 14, 80, 8}, "Fish & chips", ORX_CONTROL_PLAIN_TEXT),
                            control(ORX_OK_BUTTON, ok, {4, 30, 36, 14}, "OK", ORX_CONTROL_DEFAULT)});
    // Both labels have the same size and must look the same: "&&" is drawn as one ampersand, and
    // the plain text flag keeps a single one from becoming a mnemonic. Comparing pictures shows
    // what is drawn, whatever text the labels store.
    const QImage first = findControl<QLabel>(dialog, "11").grab().toImage();
    const QImage second = findControl<QLabel>(dialog, "12").grab().toImage();
    EXPECT_EQ(first, second);
}

TEST_F(DialogTest, ClosesOnlyWithAButtonForIt) {
    QDialog& box = Open({control(ORX_OK_BUTTON, ok, {4, 4, 36, 14}, "OK", ORX_CONTROL_DEFAULT)});
    // Without a cancel button there is nothing that closing could report, so both ways out are
    // ignored and the title bar offers no close button.
    box.close();
    pressKeys("Escape");
    EXPECT_EQ(Reports(), "");
    EXPECT_TRUE(box.isVisible());
    EXPECT_FALSE(box.windowFlags() & Qt::WindowCloseButtonHint);

    // Now number means this second dialog, and the reports below are its own.
    QDialog& dialog = Open(everyKind());
    EXPECT_TRUE(dialog.windowFlags() & Qt::WindowCloseButtonHint);
    // Closing counts as a click on the cancel button, number 2; the window stays until the engine
    // calls close.
    dialog.close();
    EXPECT_EQ(Reports(), "clicked 2 = 0");
    EXPECT_TRUE(dialog.isVisible()) << "the engine closes it";
}

TEST_F(DialogTest, BelongsToItsOwner) {
    QWidget owner;
    owner.show();
    QDialog& dialog = Open(everyKind(), 100, 100, numberOfWindow(owner));
    EXPECT_EQ(dialog.windowModality(), Qt::WindowModal);
    EXPECT_EQ(dialog.parentWidget(), &owner);
    // The argument is still the number of the first dialog; Open replaces it afterwards, so the
    // close below ends the inner one.
    QDialog& inner = Open(everyKind(), 100, 100, number);
    EXPECT_EQ(inner.parentWidget(), &dialog);
    windows.close(number);
    while (windows.handleEvents(0)) continue;
    // Closing the inner dialog must bring its owner back to the front, not some other window.
    EXPECT_TRUE(dialog.isActiveWindow());
}

// Hosts know a window by the number that the window system gave it.
TEST_F(DialogTest, BelongsToTheWindowOfAHost) {
    QWidget owner;
    owner.show();
    QDialog& dialog = Open(everyKind(), 100, 100, static_cast<ORX_WINDOW>(owner.winId()));
    EXPECT_EQ(dialog.parentWidget(), &owner);
    EXPECT_EQ(dialog.windowModality(), Qt::WindowModal);

    // A window without widgets can't be the parent of a QDialog, so the tie shows only between the
    // native windows, as the transient parent.
    QWindow withoutWidgets;
    withoutWidgets.show();
    QDialog& other = Open(everyKind(), 100, 100, static_cast<ORX_WINDOW>(withoutWidgets.winId()));
    EXPECT_EQ(other.windowHandle()->transientParent(), &withoutWidgets);
    EXPECT_EQ(other.windowModality(), Qt::WindowModal);
}

// Macros on other threads have theirs on that of the QApplication.
TEST_F(DialogTest, OpensForMacrosOnOtherThreads) {
    // Atomic because the threads of the macros add to it while the main thread reads it.
    std::atomic<int> answered = 0;
    std::vector<std::thread> macros;
    for (int i = 0; i < 3; i++) {
        macros.emplace_back([&, i] {
            ORX_CONTROL box = control(ORX_TEXT_BOX, 11, {8, 8, 60, 12}, "text"),
                        ok = control(ORX_OK_BUTTON, 1, {8, 30, 40, 14}, "OK", ORX_CONTROL_DEFAULT);
            ORX_CONTROL controls[] = {box, ok};
            const std::string title = "Macro " + std::to_string(i);
            ORX_DIALOG dialog{};
            dialog.x = dialog.y = ORX_CENTRED;
            dialog.width = dialog.height = 80;
            dialog.title = title.c_str();
            dialog.controlCount = 2;
            dialog.controls = controls;
            ORX_WINDOW opened = 0;
            // A macro that can't open its dialog leaves without an answer, so the count stays
            // below 3 and the wait below fails.
            if (windows.problem() || windows.open(&dialog, &opened)) return;
            windows.show(opened);
            ORX_REPORT report{};
            // Both loops stop at the click, so that no later report overwrites it.
            while (report.kind != ORX_REPORT_CLICKED) {
                windows.handleEvents(100);
                while (report.kind != ORX_REPORT_CLICKED && windows.takeReport(opened, &report)) continue;
            }
            // Each dialog gets its own title as text, so "Macro 1" read by macro 2 would show that
            // the dialogs were mixed up.
            answered += windows.getText(opened, 11) == title;
            windows.close(opened);
        });
    }
    // Called again and again while the main thread handles events, which the dialogs of the other
    // threads depend on. Those not visible yet are answered in a later round.
    const auto press = [&] {
        for (QWidget* widget : QApplication::topLevelWidgets()) {
            if (!widget->isVisible() || !widget->windowTitle().startsWith("Macro ")) continue;
            widget->findChild<QLineEdit*>()->setText(widget->windowTitle());
            widget->findChild<QPushButton*>()->click();
        }
        return answered == 3;
    };
    EXPECT_TRUE(QTest::qWaitFor(press));
    // Joined only after the wait: the macros need the loop of the main thread to finish.
    for (std::thread& macro : macros) macro.join();
}

TEST_F(DialogTest, LetsItsOwnerTakeInputForAWhile) {
    QWidget owner;
    QPushButton button("Step", &owner);
    int clicks = 0;
    QObject::connect(&button, &QPushButton::clicked, [&] { clicks++; });
    owner.show();
    QDialog& dialog = Open(everyKind(), 100, 100, numberOfWindow(owner));
    const auto clickOwner = [&] {
        // Clicks at the native window, not at the button, so that a modal dialog can block the
        // click as it would block a real one.
        QTest::mouseClick(owner.windowHandle(), Qt::LeftButton, {}, button.geometry().center());
        while (windows.handleEvents(0)) continue;
    };
    clickOwner();
    EXPECT_EQ(clicks, 0);
    typeText("a");
    // Letting go and blocking again at once must not disturb typing. If the text were selected
    // anew, b would replace a.
    windows.blockOwner(number, 0);
    windows.blockOwner(number, 1);
    typeText("b");
    EXPECT_EQ(findControl<QLineEdit>(dialog, "11").text(), "ab");

    windows.blockOwner(number, 0);
    // The dialog stops being modal some time after the call, so the test has to wait for it.
    ASSERT_TRUE(QTest::qWaitFor([&] { return !dialog.isModal(); }));
    EXPECT_TRUE(dialog.isVisible());
    clickOwner();
    EXPECT_EQ(clicks, 1);
    windows.blockOwner(number, 1);
    clickOwner();
    EXPECT_EQ(clicks, 1);
    // Blocking again brings the dialog back to the front with the same control focused, and the
    // engine hears nothing of the detour.
    EXPECT_TRUE(dialog.isActiveWindow());
    EXPECT_EQ(dialog.focusWidget()->objectName(), "11");
    EXPECT_EQ(Reports(), "");
}

TEST_F(DialogTest, KeepsTheMouseBackToo) {
    QDialog& dialog = Open(everyKind(), 210, 132);
    // A point just inside the corner of the check box, in coordinates of the dialog, since the
    // click goes to its window.
    const QPoint box = findControl<QCheckBox>(dialog, "12").geometry().topLeft() + QPoint(6, 6);
    QTest::mouseClick(dialog.windowHandle(), Qt::LeftButton, {}, box);
    ORX_REPORT report;
    ASSERT_TRUE(windows.takeReport(number, &report));
    EXPECT_EQ(report.kind, ORX_REPORT_FOCUS);
    // The first click moves the box from its third state to 0; the focus report came before it.
    EXPECT_EQ(Reports(), "clicked 12 = 0");
    windows.holdInput(number, 1);
    for (int click = 0; click < 3; click++) QTest::mouseClick(dialog.windowHandle(), Qt::LeftButton, {}, box);
    EXPECT_EQ(Reports(), "");
    windows.holdInput(number, 0);
    // None of the three clicks is lost or merged: from 0 they lead to 1, -1 and 0 again.
    EXPECT_EQ(Reports(), "clicked 12 = 1, clicked 12 = -1, clicked 12 = 0");
}

TEST_F(DialogTest, ReportsThatItsOwnerIsGone) {
    auto owner = std::make_unique<QWidget>();
    Open(everyKind(), 100, 100, numberOfWindow(*owner));
    // Destroys the dialog too, as a child of its owner. Its number must still work: it gives the
    // closed report, and an empty text instead of a failure.
    owner.reset();
    ORX_REPORT report;
    ASSERT_TRUE(windows.takeReport(number, &report));
    EXPECT_EQ(report.kind, ORX_REPORT_CLOSED);
    EXPECT_STREQ(windows.getText(number, name), "");
}

}  // namespace
