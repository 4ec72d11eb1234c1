/*
 * Moves a dialog to whichever of four places beside the shown part covers least of it, and among
 * equals to the nearest.
 */
#include "windows/step_aside.h"

#include <QScreen>
#include <QStyle>
#include <QWidget>
#include <algorithm>
#include <utility>

void stepAside(QWidget& dialog, QRect shown) {
    // The desktop adds the title later.
    if (dialog.frameGeometry() == dialog.geometry())
        shown.adjust(0, 0, 0, dialog.style()->pixelMetric(QStyle::PM_TitleBarHeight));
    const QRect room = dialog.screen()->availableGeometry(), place = dialog.frameGeometry();
    // Pairs compare the area first, then the distance: (0, 300) beats (50, 10).
    auto costOf = [&](const QPoint& corner) {
        QRect covered = QRect(corner, place.size()).intersected(shown);
        return std::pair(covered.width() * covered.height(), (corner - place.topLeft()).manhattanLength());
    };
    constexpr int gap = 8;
    // The last corner with the whole dialog on the screen: 1920 pixels from 0 and a width of 400
    // give 1520.
    const QPoint last = room.bottomRight() - QPoint(place.width() - 1, place.height() - 1);
    QPoint best = place.topLeft();
    for (const QPoint& beside :
         {QPoint(place.left(), shown.bottom() + gap),
          QPoint(place.left(), shown.top() - gap - place.height()), QPoint(shown.right() + gap, place.top()),
          QPoint(shown.left() - gap - place.width(), place.top())}) {
        QPoint corner(std::max(room.left(), std::min(beside.x(), last.x())),
                      std::max(room.top(), std::min(beside.y(), last.y())));
        // Staying has distance 0, so the dialog moves only to uncover more.
        if (costOf(corner) < costOf(best)) best = corner;
    }
    if (best != place.topLeft()) dialog.move(best);
}
