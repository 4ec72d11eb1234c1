/*
 * Checks how the keys that a macro plays reach dialogs, menus and other windows. Play hands key
 * records to windows.playKeys, Open shows a dialog made of control records, and Reports tells what
 * happened in it as one string. Keys played without waiting are kept for a dialog that opens
 * later, whereas keys played with waiting are dropped if no window takes them.
 */
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMainWindow>
#include <QMenuBar>
#include <QTest>

#include "windows/dialog_fixture.h"
#include "windows_tools/keys.h"

namespace {

constexpr uint16_t shift = 16;
constexpr uint16_t alt = 18;
constexpr uint16_t returnKey = 13;

class KeysTest : public DialogTest {
protected:
    static constexpr uint16_t name = 11;

    std::vector<ORX_CONTROL> Controls() {
        return {control(ORX_TEXT_BOX, name, {4, 4, 60, 12}),
                control(ORX_CHECK_BOX, 12, {4, 20, 60, 10}, "&Check"),
                control(ORX_OK_BUTTON, 13, {4, 40, 36, 14}, "OK", ORX_CONTROL_DEFAULT)};
    }
    void Play(std::vector<ORX_KEY> keys, bool waits = false) {
        // A plain function pointer can't carry captures, so the flag that this reads has to be
        // static.
        int16_t (*isEnough)() = [] { return int16_t{isHalted}; };
        windows.playKeys(keys.data(), static_cast<uint32_t>(keys.size()), waits ? isEnough : nullptr);
    }
    static inline bool isHalted = false;
    static std::vector<ORX_KEY> Typed(uint16_t code, char character = 0) {
        // Where char is signed, '\xe9' is negative; the detour over uint8_t makes it 233.
        const auto typed = static_cast<uint8_t>(character);
        // A key is a pair of records: 1 presses it, 0 releases it.
        return {{code, typed, 1}, {code, typed, 0}};
    }
    // Puts the modifier around the keys: Held(shift, Typed('B', 'B')) gives shift down, B down, B
    // up, shift up.
    static std::vector<ORX_KEY> Held(uint16_t modifier, std::vector<ORX_KEY> keys) {
        keys.insert(keys.begin(), {modifier, 0, 1});
        keys.push_back({modifier, 0, 0});
        return keys;
    }
};

TEST_F(KeysTest, AreKeptForADialogThatOpensLater) {
    Play(Typed('A', 'a'));
    Play(Held(shift, Typed('B', 'B')));
    Play(Typed(0, '\xe9'));  // no key of the US layout types it
    Play(Held(alt, Typed('C', 'c')));
    Play(Typed(returnKey));
    Open(Controls());
    // Alt+C clicks "&Check", which takes the focus from the text box, so the first report carries
    // the text typed until then. Return then presses the default button, 13.
    EXPECT_EQ(Reports(), "focus 12 = 0 (aB\xe9), clicked 12 = 1, return 13 = 0");
    EXPECT_STREQ(windows.getText(number, name), "aB\xe9");
}

TEST_F(KeysTest, WithAltAnswerABoxWhoseButtonsShowNoLetters) {
    // The labels have no ampersand, so Alt+N has to find "No" by its first letter.
    Play(Held(alt, Typed('N', 'n')));
    Open({control(ORX_PUSH_BUTTON, 11, {4, 4, 36, 14}, "Yes"),
          control(ORX_PUSH_BUTTON, 12, {44, 4, 36, 14}, "No")});
    EXPECT_EQ(Reports(), "clicked 12 = 0");
}

TEST_F(KeysTest, WithAltChooseInMenus) {
    QMainWindow host;
    QMenu* file = host.menuBar()->addMenu("&File");
    QStringList chosen;
    for (const char* command : {"&Open", "&New"})
        QObject::connect(file->addAction(command), &QAction::triggered, [=, &chosen] { chosen << command; });
    host.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&host));
    std::vector<ORX_KEY> keys = Typed('F', 'f');
    for (const ORX_KEY& key : Typed('N', 'n')) keys.push_back(key);
    // Alt stays down over both letters: F opens the menu, N chooses in it.
    Play(Held(alt, keys), true);
    EXPECT_EQ(chosen, QStringList{"&New"});
}

TEST_F(KeysTest, LeaveTheWindowsOfAHostAloneWhileTheMacroComputes) {
    QLineEdit host;
    host.show();
    host.activateWindow();
    ASSERT_TRUE(waitForFocusIn(host));
    Play(Typed('A', 'a'));
    // Gives the key a chance to arrive in the host's field, where it must not go.
    QCoreApplication::processEvents();
    EXPECT_EQ(host.text(), "");
    Open(Controls());
    EXPECT_EQ(Reports(), "");
    EXPECT_STREQ(windows.getText(number, name), "a");
}

// The same key without waiting would be kept for the dialog, as the test above shows.
TEST_F(KeysTest, AreDroppedWhenTheMacroWaitsAndNoWindowTakesThem) {
    Play(Typed('A', 'a'), true);
    Open(Controls());
    EXPECT_EQ(Reports(), "");
    EXPECT_STREQ(windows.getText(number, name), "");
}

TEST_F(KeysTest, AreNotWaitedForWhenTheMacroIsHalted) {
    isHalted = true;
    QElapsedTimer clock;
    clock.start();
    Play(Typed('A', 'a'), true);
    // The flag is static and outlasts this test, so it has to be reset before others play keys.
    isHalted = false;
    // No window takes the key here, so without the halt the call would go on waiting for one.
    EXPECT_LT(clock.elapsed(), 1000);
    Open(Controls());
    EXPECT_STREQ(windows.getText(number, name), "");
}

TEST_F(KeysTest, ReachADialogWhoseInputIsHeld) {
    Open(Controls());
    windows.holdInput(number, 1);
    Play(Typed('A', 'a'), true);
    // The waiting call returns although the dialog has not taken the key yet; the key arrives
    // after the input is let go.
    EXPECT_STREQ(windows.getText(number, name), "");
    windows.holdInput(number, 0);
    EXPECT_EQ(Reports(), "");
    EXPECT_STREQ(windows.getText(number, name), "a");
}

TEST_F(KeysTest, WaitForTheNextDialogAfterAButton) {
    Play(Typed(returnKey));
    Play(Typed('A', 'a'));
    Open(Controls());
    ORX_REPORT report;
    // The report may be there already. If not, events are handled once before it is asked for
    // again.
    ASSERT_TRUE(windows.takeReport(number, &report) ||
                (windows.handleEvents(0), windows.takeReport(number, &report)));
    EXPECT_EQ(report.kind, ORX_REPORT_RETURN);
    windows.close(number);
    Open(Controls());
    EXPECT_EQ(Reports(), "");
    // Return ended the first dialog, so the letter played after it belongs to the second one.
    EXPECT_STREQ(windows.getText(number, name), "a");
}

TEST_F(KeysTest, AreReleasedWhenPlayingStops) {
    struct Released : QObject {
        std::vector<int> keys;
        bool eventFilter(QObject*, QEvent* event) override {
            if (event->type() == QEvent::KeyRelease) keys.push_back(static_cast<QKeyEvent*>(event)->key());
            // Watches alone: with false the event goes on to the widget.
            return false;
        }
    } released;
    QDialog& dialog = Open(Controls());
    dialog.focusWidget()->installEventFilter(&released);
    // Both keys are pressed and never released by the macro, so stopKeys has to do it.
    Play({{shift, 0, 1}, {alt, 0, 1}}, true);
    windows.stopKeys();
    // The key pressed last is released first.
    EXPECT_EQ(released.keys, (std::vector<int>{Qt::Key_Alt, Qt::Key_Shift}));
}

}  // namespace
