/*
 * Keeps a picture of painted content between paint events. Scroll shifts it and collects the
 * uncovered strips, and Show paints just those before it copies the picture to the target.
 */
#include "designeragent/windows/structure/paint_cache.h"

#include <QPainter>
#include <cmath>

void PaintCache::Scroll(int dx, int dy) {
    double ratio = picture.devicePixelRatio();
    if (isStale || std::floor(ratio) != ratio) return Forget();  // only whole pixels can be moved
    QRect all(QPoint(), picture.deviceIndependentSize().toSize());
    int pixels = int(ratio);
    picture.scroll(dx * pixels, dy * pixels, picture.rect());
    missing.translate(dx, dy);
    // With an area 100 high and dy = -10, the strip from y = 90 to 99 is added.
    missing += QRegion(all) - QRegion(all).translated(dx, dy);
    missing &= all;
}

void PaintCache::Show(QPainter& target, const QSize& size, const Paint& paint) {
    double ratio = target.deviceTransform().m11();  // also right for QWidget::render()
    if (picture.deviceIndependentSize().toSize() != size || picture.devicePixelRatio() != ratio) {
        picture = QPixmap(size * ratio);
        picture.setDevicePixelRatio(ratio);
        isStale = true;
    }
    // A stale picture is painted whole, whatever had been collected before.
    if (isStale) missing = QRect(QPoint(), size);
    isStale = false;
    for (const QRect& part : missing) {
        QPainter painter(&picture);
        painter.setClipRect(part);
        paint(painter, part);
    }
    missing = QRegion();
    target.drawPixmap(0, 0, picture);
}
