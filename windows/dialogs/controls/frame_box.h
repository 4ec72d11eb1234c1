#pragma once

#include <QGroupBox>

#include "windows/dialogs/controls/dialog_control.h"

// A group box. The controls in it are its siblings, not its children. Its mnemonic calls onUse.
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
