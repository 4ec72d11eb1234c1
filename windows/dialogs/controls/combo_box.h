#pragma once

#include <QComboBox>

#include "windows/dialogs/controls/dialog_control.h"

// A combo box whose list drops down. Its value is the chosen item, or -1.
class ComboBox : public QComboBox, public DialogControl {
public:
    ComboBox(const QString& text, bool takesAnyText);

    int Value() const override { return currentIndex(); }
    bool SetValue(int value) override;
    QString Text() const override { return currentText(); }
    void SetText(const QString& text) override;
    void SetItems(const QStringList& items) override;
    QRect PlaceIn(QRect given) const override;

private:
    void keyPressEvent(QKeyEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void showPopup() override;
    void ChooseTyped();

    int lastChosen = -1;
};
