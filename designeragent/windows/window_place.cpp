/*
 * Keeps a subwindow's normal place as parts of the MDI area, so that it can be restored in an area
 * of another size. Put turns a stored place into pixels and applies the state, the event filter
 * follows later moves and resizes, and Placement joins the last normal place with the current
 * state.
 */
#include "designeragent/windows/window_place.h"

#include <QEvent>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <algorithm>

WindowPlace::WindowPlace(QMdiSubWindow& placedWindow) : QObject(&placedWindow), window(placedWindow) {
    window.installEventFilter(this);
}

void WindowPlace::Put(const WindowPlacement& placement) {
    lastPlace = placement.place;
    const QSize area = window.mdiArea()->viewport()->size();
    auto pixels = [](int part, int whole) {
        return qRound(double(part) * whole / WindowPlacement::wholeArea);
    };
    const QPoint start(pixels(lastPlace.left, area.width()), pixels(lastPlace.top, area.height()));
    // QRect counts its last pixel as inside, hence the minus 1: half of an area 800 pixels wide
    // ends at pixel 399, and eventFilter adds the 1 back.
    const QPoint end(pixels(lastPlace.right, area.width()) - 1, pixels(lastPlace.bottom, area.height()) - 1);
    window.setGeometry({start, end});
    if (placement.state == WindowState::minimised) window.showMinimized();
    if (placement.state == WindowState::maximised) window.showMaximized();
}

WindowPlacement WindowPlace::Placement() const {
    if (window.isMinimized()) return {lastPlace, WindowState::minimised};
    return {lastPlace, window.isMaximized() ? WindowState::maximised : WindowState::normal};
}

bool WindowPlace::eventFilter(QObject* watched, QEvent* event) {
    // A minimised or maximised window has the geometry of that state, which mustn't overwrite the
    // place to return to.
    if ((event->type() == QEvent::Resize || event->type() == QEvent::Move) && !window.isMinimized() &&
        !window.isMaximized()) {
        const QSize area = window.mdiArea()->viewport()->size();
        auto part = [](int pixels, int whole) {
            return qRound(double(pixels) * WindowPlacement::wholeArea / std::max(whole, 1));
        };
        const QRect now = window.geometry();
        lastPlace = {part(now.left(), area.width()), part(now.top(), area.height()),
                     part(now.right() + 1, area.width()), part(now.bottom() + 1, area.height())};
    }
    return QObject::eventFilter(watched, event);
}
