#pragma once

#include <orx.h>

#include <QPointer>
#include <QRect>
#include <QWindow>
#include <memory>
#include <optional>

#include "platform/x11/x11_display.h"

class QWidget;

// The window to which a dialog belongs, and which takes no input meanwhile: a widget, another window of Qt,
// or one that the host's own toolkit has made.
class DialogOwner {
public:
    explicit DialogOwner(ORX_WINDOW number);
    ~DialogOwner();

    explicit operator bool() const { return widget || window; }
    ORX_WINDOW Number() const { return number; }
    std::optional<QRect> Place() const;  // on the screen; none: it can't be seen there

    void Adopt(QWidget& dialog) const;  // that is no child of a widget
    void Block(bool block);             // Qt does that for its own windows
    void Activate() const;

private:
    const QPointer<QWidget> widget;
    QPointer<QWindow> window;
    std::unique_ptr<QWindow> foreign;  // stands for the window of another toolkit
    const ORX_WINDOW number;
    std::unique_ptr<platform::X11Display> display;  // blocks it as long as it lasts
};
