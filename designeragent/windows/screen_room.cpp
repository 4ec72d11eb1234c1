/*
 * Fits a window into the free area of its screen, first by size and then by position. Maximized
 * and full-screen windows are left alone.
 */
#include "designeragent/windows/screen_room.h"

#include <QGuiApplication>
#include <QScreen>
#include <QStyle>
#include <QWidget>
#include <algorithm>

void keepOnScreen(QWidget& window) {
    if (window.isMaximized() || window.isFullScreen()) return;
    QRect place = window.geometry();
    // Null if the centre lies on no screen, such as one since unplugged.
    const QScreen* screen = QGuiApplication::screenAt(place.center());
    QRect room = (screen ? screen : window.screen())->availableGeometry();
    constexpr int frame = 4;  // of most desktops, at most
    // The geometry excludes the title bar, so room for it is kept at the top.
    room.adjust(frame, frame + window.style()->pixelMetric(QStyle::PM_TitleBarHeight), -frame, -frame);
    QSize size = place.size().boundedTo(room.size()).expandedTo(window.minimumSizeHint());
    if (size != place.size()) window.resize(size);
    if (!window.testAttribute(Qt::WA_Moved)) return;  // it gets its place when it opens
    // With room from 4 to 1915 and a width of 800, a left edge of 1500 becomes 1116. The lower
    // limit is applied last, so a window too large for the room keeps its top left corner visible.
    QPoint corner(std::max(room.left(), std::min(place.left(), room.right() + 1 - size.width())),
                  std::max(room.top(), std::min(place.top(), room.bottom() + 1 - size.height())));
    if (corner != place.topLeft()) window.setGeometry(QRect(corner, size));
}
