#pragma once

#include <QPixmap>
#include <QRegion>
#include <functional>

class QPainter;

// A cache of what a widget shows, as it was painted last. Whatever only lies above it for a while leaves it
// as it is, and scrolling moves it, so that only what comes into sight is painted anew.
class KeptPicture {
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
