#include "designeragent/windows/window_place.h"

#include <QEvent>
#include <QMdiSubWindow>

WindowPlace::WindowPlace(QMdiSubWindow& placedWindow) : QObject(&placedWindow), window(placedWindow) {
    window.installEventFilter(this);
}

void WindowPlace::Put(const WindowPlacement& placement) {
    const Rectangle& place = placement.place;
    window.setGeometry(place.left, place.top, place.Width(), place.Height());
    if (placement.state == WindowState::minimised) window.showMinimized();
    if (placement.state == WindowState::maximised) window.showMaximized();
}

WindowPlacement WindowPlace::Placement() const {
    WindowPlacement placement;
    if (window.isMinimized()) placement.state = WindowState::minimised;
    if (window.isMaximized()) placement.state = WindowState::maximised;
    QRect place = placement.state == WindowState::normal ? window.geometry() : lastPlace;
    placement.place = {place.x(), place.y(), place.x() + place.width(), place.y() + place.height()};
    return placement;
}

bool WindowPlace::eventFilter(QObject* watched, QEvent* event) {
    if ((event->type() == QEvent::Resize || event->type() == QEvent::Move) && !window.isMinimized() &&
        !window.isMaximized())
        lastPlace = window.geometry();
    return QObject::eventFilter(watched, event);
}
