#pragma once

#include <QWidget>

#include "windows/dialogs/controls/dialog_control.h"

class ListBox;
class TextBox;

// A text box above a list that always shows. Its value is the chosen item, or -1.
class OpenComboBox : public QWidget, public DialogControl {
public:
    explicit OpenComboBox(const QString& text);

    int Value() const override;
    bool SetValue(int value) override;
    QString Text() const override;
    void SetText(const QString& text) override;
    void SetItems(const QStringList& items) override;

private:
    bool eventFilter(QObject* watched, QEvent* event) override;

    TextBox* const text;
    ListBox* const list;
};
