#pragma once

#include <QImage>
#include <QWidget>

#include "windows/dialogs/controls/dialog_control.h"

// Shows a picture as large as it can, or a text in a frame when there is none.
class PictureBox : public QWidget, public DialogControl {
public:
    explicit PictureBox(const QString& textWhenMissing) : textWhenMissing(textWhenMissing) {}

    void SetPicture(const QImage& shown);

private:
    void paintEvent(QPaintEvent* event) override;

    const QString textWhenMissing;
    QImage picture;
};
