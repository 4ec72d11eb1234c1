#include "windows/dialogs/controls/caption_label.h"

#include <QEvent>

CaptionLabel::CaptionLabel(const QString& text, bool hasMnemonic) {
    setTextFormat(Qt::PlainText);
    setAlignment(Qt::AlignLeft | Qt::AlignTop);
    setWordWrap(true);
    if (hasMnemonic) setBuddy(this);  // without one, the label would show the "&"
    setText(text);
}

bool CaptionLabel::FitsInto(QSize room) const {
    return text().isEmpty() ||
           (minimumSizeHint().width() <= room.width() && heightForWidth(room.width()) <= room.height());
}

bool CaptionLabel::event(QEvent* event) {
    if (event->type() != QEvent::Shortcut) return QLabel::event(event);
    Use();
    return true;
}
