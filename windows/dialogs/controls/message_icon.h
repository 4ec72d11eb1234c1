#pragma once

#include <QWidget>

#include "windows/dialogs/controls/dialog_control.h"

// The icon of a message box. Its value is an ORX_ICON_KIND.
class MessageIcon : public QWidget, public DialogControl {
public:
    explicit MessageIcon(int kind);

    QRect PlaceIn(QRect given) const override;

private:
    void paintEvent(QPaintEvent* event) override;

    QIcon icon;
};
