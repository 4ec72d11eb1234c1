#include "windows/dialogs/controls/frame_box.h"

#include <QEvent>
#include <QPainter>
#include <QStyle>

static constexpr int titleStart = 8;  // pixels from the frame's corner
static constexpr int titleGap = 3;

FrameBox::FrameBox(const QString& title) : QGroupBox(title) {
    setAttribute(Qt::WA_TransparentForMouseEvents);  // clicks reach the controls in the frame
}

QSize FrameBox::TitleSize() const {
    return title().isEmpty() ? QSize() : fontMetrics().size(Qt::TextShowMnemonic, title());
}

bool FrameBox::FitsInto(QSize room) const {
    return TitleSize().width() + 2 * titleStart <= room.width();
}

bool FrameBox::event(QEvent* event) {
    if (event->type() != QEvent::Shortcut) return QGroupBox::event(event);
    Use();
    return true;
}

// Draws the upper edge at half of the title's height. QGroupBox draws it lower, through the first control of
// a macro's dialog.
void FrameBox::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    const QRect text(QPoint(titleStart, 0), TitleSize());
    painter.setPen(palette().color(QPalette::WindowText));
    style()->drawItemText(&painter, text, Qt::TextShowMnemonic, palette(), isEnabled(), title(),
                          QPalette::WindowText);

    painter.setClipRegion(QRegion(rect()) - text.adjusted(-titleGap, 0, titleGap, 0));
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setOpacity(0.3);
    painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, text.height() / 2 + 0.5, -0.5, -0.5), 3, 3);
}
