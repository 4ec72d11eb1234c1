#include "windows/dialogs/dialog_units.h"

#include <QFontMetricsF>

DialogUnits DialogUnits::Of(const QFont& font) {
    const QString letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
    const QFontMetricsF metrics(font);
    return {metrics.horizontalAdvance(letters) / static_cast<double>(letters.size()) / 4,
            metrics.lineSpacing() / 8};
}

// Rounds edges, not sizes, so that controls that touch each other still do.
QRect DialogUnits::ToPixels(int x, int y, int across, int down) const {
    const QPoint start(qRound(x * width), qRound(y * height));
    const QPoint end(qRound((x + across) * width), qRound((y + down) * height));
    return {start, QSize(end.x() - start.x(), end.y() - start.y())};
}
