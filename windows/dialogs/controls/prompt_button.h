#pragma once

#include <QShortcutEvent>
#include <QStyle>

#include "windows/dialogs/controls/dialog_control.h"

// A button whose mnemonic clicks it at once. QAbstractButton animates that click, so that later keys would
// come first.
template <typename Button>
class PromptButton : public Button, public DialogControl {
public:
    explicit PromptButton(const QString& caption) : Button(caption) {
        QObject::connect(this, &Button::clicked, this, [this] { Use(); });
    }

    QString Text() const override { return this->text(); }
    void SetText(const QString& text) override { this->setText(text); }

protected:
    QSize CaptionSize() const { return this->fontMetrics().size(Qt::TextShowMnemonic, this->text()); }

    // Whether the caption has room beside the indicator of a check box or a radio button.
    bool FitsBesideMark(QSize room, QStyle::PixelMetric mark, QStyle::PixelMetric spacing) const {
        const QStyle& style = *this->style();
        const int taken = style.pixelMetric(mark, nullptr, this) + style.pixelMetric(spacing, nullptr, this);
        const QSize caption = CaptionSize();
        return caption.width() + taken <= room.width() && caption.height() <= room.height();
    }

    bool event(QEvent* event) override {
        if (event->type() != QEvent::Shortcut) return Button::event(event);
        this->setFocus(Qt::ShortcutFocusReason);
        if (!static_cast<QShortcutEvent*>(event)->isAmbiguous()) this->click();
        return true;
    }
};
