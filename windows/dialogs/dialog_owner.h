#pragma once

#include <orx.h>

#include <QPointer>
#include <QRect>
#include <QWindow>
#include <memory>
#include <optional>

#include "platform/x11/x11_display.h"

class QWidget;

// The window that a dialog belongs to, and that takes no input meanwhile: a widget, a QWindow, or a window of
// another toolkit.
class DialogOwner {
public:
    explicit DialogOwner(ORX_WINDOW number);
    ~DialogOwner();

    explicit operator bool() const { return widget || window; }
    ORX_WINDOW Number() const { return number; }
    std::optional<QRect> Place() const;  // on the screen; nothing: the window isn't visible

    void Adopt(QWidget& dialog) const;  // makes it transient for a window that isn't a widget
    void Block(bool block);             // for a window of another toolkit; Qt blocks its own
    void Activate() const;

private:
    const QPointer<QWidget> widget;
    QPointer<QWindow> window;
    std::unique_ptr<QWindow> foreign;  // stands for the window of another toolkit
    const ORX_WINDOW number;
    std::unique_ptr<platform::X11Display> display;  // blocks the foreign window while it is open
};
