/*
 * Watches the viewport of an area and, when its size changes, resizes the windows that reached its
 * right or lower edge. The former size in the event tells which ones did. The area is the parent
 * of the filter and so deletes it.
 */
#include "designer/windows_at_edges.h"

#include <QMdiArea>
#include <QMdiSubWindow>
#include <QResizeEvent>
#include <algorithm>

WindowsAtEdges::WindowsAtEdges(QMdiArea& followedArea) : QObject(&followedArea), area(followedArea) {
    area.viewport()->installEventFilter(this);
}

// One that had no room left may reach beyond the edge.
static void follow(QMdiSubWindow& window, const QSize& former, const QSize& present) {
    // Example: a window at 500 with a width of 300 reached the edge of an area of 800. At 1000 it
    // becomes 500 wide; at 600 it becomes 100, or its least width if that is more.
    QRect place = window.geometry();
    QSize least = window.minimumSizeHint();
    if (place.x() + place.width() >= former.width())
        place.setWidth(std::max(present.width() - place.x(), least.width()));
    if (place.y() + place.height() >= former.height())
        place.setHeight(std::max(present.height() - place.y(), least.height()));
    window.setGeometry(place);
}

bool WindowsAtEdges::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() != QEvent::Resize) return QObject::eventFilter(watched, event);
    const auto& resize = static_cast<QResizeEvent&>(*event);
    for (QMdiSubWindow* window : area.subWindowList()) {
        // Without a valid former size there is no edge to compare with.
        bool isPlaced = resize.oldSize().isValid() && !window->isMaximized() && !window->isMinimized();
        if (isPlaced) follow(*window, resize.oldSize(), resize.size());
    }
    // The area still has to handle the event itself.
    return false;
}
