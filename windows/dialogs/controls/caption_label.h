#pragma once

#include <QLabel>

#include "windows/dialogs/controls/dialog_control.h"

// A text whose mnemonic counts as its use.
class CaptionLabel : public QLabel, public DialogControl {
public:
    CaptionLabel(const QString& text, bool hasMnemonic);

    QString Text() const override { return text(); }
    void SetText(const QString& text) override { setText(text); }
    bool FitsInto(QSize room) const override;

private:
    bool event(QEvent* event) override;
};
