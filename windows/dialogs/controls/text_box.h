/*
 * Declares a one-line text box that can hide its input and has no value besides its text.
 */
#pragma once

#include <QLineEdit>

#include "windows/dialogs/controls/dialog_control.h"

class TextBox : public QLineEdit, public DialogControl {
public:
    /* ComboBox limits its edit field with this too. */
    static constexpr int longestText = 32767;

    TextBox(const QString& text, bool hidesInput);

    QString Text() const override { return text(); }
    void SetText(const QString& text) override;
};
