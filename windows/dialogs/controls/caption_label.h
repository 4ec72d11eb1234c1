#pragma once

#include <QLabel>

#include "windows/dialogs/controls/dialog_control.h"

// A label whose mnemonic calls onUse.
class CaptionLabel : public QLabel, public DialogControl {
public:
    CaptionLabel(const QString& text, bool hasMnemonic);

    QString Text() const override { return content; }
    void SetText(const QString& text) override;
    bool FitsInto(QSize room) const override;

private:
    bool event(QEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void ShowContent();

    QString content;  // with the line ends that the macro gave it
};
