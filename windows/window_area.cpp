/*
 * Keeps the windows in the area at the same share of it when its size changes. Each resize takes
 * shares from the old size, applies them to the new one, and remembers share and resulting
 * geometry for the next.
 */
#include "windows/window_area.h"

#include <QMdiSubWindow>
#include <QResizeEvent>

static QRectF scaled(const QRectF& place, qreal width, qreal height) {
    return {place.x() * width, place.y() * height, place.width() * width, place.height() * height};
}

// Rounds edges, not sizes, so that windows beside each other stay so.
static QRect inPixels(const QRectF& place) {
    const QPoint end(qRound(place.right()) - 1, qRound(place.bottom()) - 1);
    return {place.topLeft().toPoint(), end};
}

void WindowArea::resizeEvent(QResizeEvent* event) {
    const QSize before = event->oldSize(), now = event->size();
    QHash<const QMdiSubWindow*, Place> kept;
    for (const QMdiSubWindow* window : subWindowList()) {
        if (before.isEmpty() || window->isMaximized() || window->isMinimized()) continue;
        const Place last = places.value(window);
        // An untouched window reuses its exact share, or rounding would shift it a bit more with
        // each resize.
        const bool isLast = last.geometry == window->geometry();
        kept[window].share =
            isLast ? last.share : scaled(window->geometry(), 1.0 / before.width(), 1.0 / before.height());
    }
    QMdiArea::resizeEvent(event);
    for (QMdiSubWindow* window : subWindowList()) {
        if (!kept.contains(window)) continue;
        Place& place = kept[window];
        window->setGeometry(inPixels(scaled(place.share, now.width(), now.height())));
        // Read back, since the window's minimum size may have changed it.
        place.geometry = window->geometry();
    }
    places = kept;
}
