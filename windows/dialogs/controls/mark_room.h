#pragma once

#include <QStyle>
#include <QWidget>

// Whether a caption has room behind the mark of a check box or an option button.
inline bool fitsBesideMark(const QWidget& button, QSize caption, QSize room, QStyle::PixelMetric mark,
                           QStyle::PixelMetric spacing) {
    const int taken = button.style()->pixelMetric(mark, nullptr, &button) +
                      button.style()->pixelMetric(spacing, nullptr, &button);
    return caption.width() + taken <= room.width() && caption.height() <= room.height();
}
