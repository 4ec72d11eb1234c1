#pragma once

#include <QPixmap>
#include <QRegion>
#include <functional>

class QPainter;

// A cache of what a widget has painted. Scrolling moves it, so that only newly visible parts are painted.
// Marks that lie above it for a while don't change it.
class PaintCache {
public:
    using Paint = std::function<void(QPainter&, const QRect&)>;

    void Forget() { isStale = true; }
    void Scroll(int dx, int dy);
    void Show(QPainter& target, const QSize& size, const Paint& paint);

private:
    QPixmap picture;
    QRegion missing;
    bool isStale = true;
};
