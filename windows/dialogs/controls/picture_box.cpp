/*
 * Draws a picture in the middle of the widget, or the text in a frame while the image is null.
 */
#include "windows/dialogs/controls/picture_box.h"

#include <QPainter>

void PictureBox::SetPicture(const QImage& shown) {
    picture = shown;
    update();
}

void PictureBox::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    if (!picture.isNull()) {
        // A picture of 200 by 100 in a box of 100 by 100 becomes 100 by 50.
        QRect place(QPoint(), picture.size().scaled(size(), Qt::KeepAspectRatio));
        place.moveCenter(rect().center());
        painter.drawImage(place, picture);
    } else {
        painter.drawRect(rect().adjusted(0, 0, -1, -1));
        painter.drawText(rect(), Qt::AlignCenter | Qt::TextWordWrap, textWhenMissing);
    }
}
