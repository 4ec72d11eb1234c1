#include "windows/dialogs/controls/caption_label.h"

#include <QEvent>
#include <QRegularExpression>

CaptionLabel::CaptionLabel(const QString& text, bool hasMnemonic) {
    setTextFormat(Qt::PlainText);
    setAlignment(Qt::AlignLeft | Qt::AlignTop);
    setWordWrap(true);
    if (hasMnemonic) setBuddy(this);  // without one, the label would show the "&"
    SetText(text);
}

void CaptionLabel::SetText(const QString& newText) {
    static const QRegularExpression lineEnd("\r\n|\n\r|\r");
    content = newText;
    setText(QString(content).replace(lineEnd, "\n"));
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
