/*
 * Checks which windows Ctrl+Tab activates in an area with four of them. The helper press() stands
 * for one hold of Ctrl: it presses the key several times, notes the active window after each press
 * and then lets go.
 */
#include "windows/menus/window_switch.h"

#include <QMdiArea>
#include <QMdiSubWindow>
#include <QTest>

#include "windows_tools/window_test.h"

using WindowSwitchTest = WindowTest;

TEST_F(WindowSwitchTest, ShowsTheWindowsUsedBeforeWhileCtrlIsDown) {
    QMdiArea area;
    area.setActivationOrder(QMdiArea::ActivationHistoryOrder);
    const WindowSwitch windowSwitch(area);
    for (const char* name : {"one", "two", "three", "four"}) {
        auto* window = new QWidget;
        window->setObjectName(name);
        area.addSubWindow(window)->show();
    }
    area.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&area));
    auto press = [&](int times, Qt::Key key = Qt::Key_Tab) {
        // Qt reports Tab with Shift as a key of its own, Key_Backtab, with Shift still among the
        // modifiers.
        const Qt::KeyboardModifiers held =
            key == Qt::Key_Backtab ? Qt::ControlModifier | Qt::ShiftModifier : Qt::ControlModifier;
        QStringList shown;
        for (int i = 0; i < times; i++) {
            QTest::keyPress(area.windowHandle(), key, held);
            shown << area.activeSubWindow()->widget()->objectName();
        }
        // Letting go must leave the windows stacked as the last press showed them.
        const QList<QMdiSubWindow*> seen = area.subWindowList(QMdiArea::StackingOrder);
        QTest::keyRelease(area.windowHandle(), key, held);  // with Ctrl
        EXPECT_EQ(area.subWindowList(QMdiArea::StackingOrder), seen);
        return shown.join(' ').toStdString();
    };
    EXPECT_EQ(press(1), "three");
    EXPECT_EQ(press(1), "four");
    // One hold with three presses goes on to further windows, while the two single holds above
    // went to "three" and back to "four".
    EXPECT_EQ(press(3), "three two one");
    EXPECT_EQ(press(1), "four") << "those between weren't used";
    EXPECT_EQ(press(4), "one two three four");
    EXPECT_EQ(press(1, Qt::Key_Backtab), "one");
}
