#include "windows/screen_room.h"

#include <QGuiApplication>
#include <QScreen>
#include <QStyle>
#include <QWidget>
#include <QWindow>
#include <algorithm>

// The available area of a screen, without the window's frame and title bar.
static QRect roomOn(const QScreen& screen, const QWidget& window) {
    constexpr int frame = 4;  // pixels, enough for most desktops
    int title = window.style()->pixelMetric(QStyle::PM_TitleBarHeight);
    return screen.availableGeometry().adjusted(frame, frame + title, -frame, -frame);
}

void keepOnScreen(QWidget& window) {
    if (window.isMaximized() || window.isFullScreen()) return;
    QRect place = window.geometry();
    const QScreen* screen = QGuiApplication::screenAt(place.center());
    QRect room = roomOn(screen ? *screen : *window.screen(), window);
    QSize size = place.size().boundedTo(room.size()).expandedTo(window.minimumSizeHint());
    if (size != place.size()) window.resize(size);
    if (!window.testAttribute(Qt::WA_Moved)) return;  // it gets its place when it opens
    QPoint corner(std::max(room.left(), std::min(place.left(), room.right() + 1 - size.width())),
                  std::max(room.top(), std::min(place.top(), room.bottom() + 1 - size.height())));
    if (corner != place.topLeft()) window.setGeometry(QRect(corner, size));
}

// Unlike QWidget, QWindow knows whether the minimized window was maximized.
void restoreMinimized(QWidget& window) {
    const QWindow* shown = window.windowHandle();
    if (shown && window.isMinimized())
        window.setWindowState(shown->windowStates() & ~Qt::WindowStates(Qt::WindowMinimized));
}

void placeInCorner(QWidget& dialog) {
    dialog.move(dialog.parentWidget()->window()->geometry().bottomRight() - dialog.rect().bottomRight());
}
