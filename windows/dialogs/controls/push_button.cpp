/*
 * Measures the caption with its frame and keeps Return and Enter from clicking the button.
 */
#include "windows/dialogs/controls/push_button.h"

#include <QKeyEvent>

bool PushButton::FitsInto(QSize room) const {
    constexpr QSize frame(10, 6);
    // A caption of 50 by 14 needs a button of 60 by 20.
    const QSize needed = CaptionSize() + frame;
    return needed.width() <= room.width() && needed.height() <= room.height();
}

void PushButton::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) {
        event->ignore();  // the dialog handles the key
    } else {
        QPushButton::keyPressEvent(event);
    }
}
