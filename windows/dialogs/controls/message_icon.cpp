/*
 * Draws a standard icon of the style in a square. The constructor picks the icon by its kind, and
 * paintEvent fills the square that PlaceIn has chosen.
 */
#include "windows/dialogs/controls/message_icon.h"

#include <orx_windows.h>

#include <QIcon>
#include <QPainter>
#include <QStyle>

static QIcon iconOf(int kind, const QStyle& style) {
    switch (kind) {
        case ORX_ICON_STOP: return style.standardIcon(QStyle::SP_MessageBoxCritical);
        case ORX_ICON_QUESTION: return style.standardIcon(QStyle::SP_MessageBoxQuestion);
        case ORX_ICON_WARNING: return style.standardIcon(QStyle::SP_MessageBoxWarning);
        case ORX_ICON_INFORMATION: return style.standardIcon(QStyle::SP_MessageBoxInformation);
        // An unknown kind gives a null icon, which paints nothing.
        default: return {};
    }
}

MessageIcon::MessageIcon(int kind) : icon(iconOf(kind, *style())) {}

QRect MessageIcon::PlaceIn(QRect given) const {
    // The given height doesn't matter: 20 by 30 becomes 20 by 20.
    return {given.topLeft(), QSize(given.width(), given.width())};
}

void MessageIcon::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    icon.paint(&painter, rect());
}
