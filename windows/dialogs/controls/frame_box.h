#pragma once

#include <QGroupBox>

#include "windows/dialogs/controls/dialog_control.h"

// A group box around controls that stand beside it, not in it. Its mnemonic counts as its use.
class FrameBox : public QGroupBox, public DialogControl {
public:
    explicit FrameBox(const QString& title);

    QString Text() const override { return title(); }
    void SetText(const QString& text) override { setTitle(text); }
    bool FitsInto(QSize room) const override;

private:
    QSize TitleSize() const;
    bool event(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
};
