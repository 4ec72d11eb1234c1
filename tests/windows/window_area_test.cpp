/*
 * Places two windows side by side in a WindowArea and checks that they still fill it without a gap
 * at several sizes, larger and smaller. Then checks that a window moved later keeps its new place
 * in proportion.
 */
#include "windows/window_area.h"

#include <QMdiSubWindow>
#include <QTest>

#include "windows_tools/window_test.h"

using WindowAreaTest = WindowTest;

TEST_F(WindowAreaTest, WindowsKeepTheirShareOfIt) {
    WindowArea area;
    area.resize(800, 600);
    area.show();
    const QSize whole = area.viewport()->size();
    const int half = whole.width() / 2;
    QMdiSubWindow* windows[] = {area.addSubWindow(new QWidget), area.addSubWindow(new QWidget)};
    for (QMdiSubWindow* window : windows) window->show();
    windows[0]->setGeometry(0, 0, half, whole.height());
    windows[1]->setGeometry(half, 0, whole.width() - half, whole.height());

    for (const QSize& size : {QSize(1600, 1000), QSize(333, 411), QSize(1013, 607), QSize(800, 600)}) {
        area.resize(size);
        const QRect room = area.viewport()->rect();
        EXPECT_EQ(windows[0]->geometry().topLeft(), room.topLeft());
        EXPECT_EQ(windows[1]->geometry().bottomRight(), room.bottomRight());
        // QRect::right() is left + width - 1, so one more is the first column beside the window.
        EXPECT_EQ(windows[0]->geometry().right() + 1, windows[1]->geometry().left());
        EXPECT_NEAR(windows[0]->width(), room.width() / 2, 1);
    }

    windows[0]->move(100, 0);  // by the user, who may have placed it over the other one
    area.resize(1600, 600);
    // The loop left the area 800 wide; at 1600 an x of 100 becomes 200.
    EXPECT_NEAR(windows[0]->x(), 200, 1);
}
