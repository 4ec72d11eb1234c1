/*
 * Finds the window with a given number and places, blocks or activates it in the way its kind
 * needs. The constructor looks for a widget, then for a QWindow of this application, then for a
 * window of another toolkit, and stops at the first it finds. In the last case foreign owns the
 * QWindow that window points to, so the other methods test foreign to tell the two apart. They
 * reach a foreign window through an X11 connection.
 */
#include "windows/dialogs/dialog_owner.h"

#include <QGuiApplication>
#include <QWidget>

#include "windows/application.h"
#include "windows/window_numbers.h"

static QWindow* qtWindowWithNumber(ORX_WINDOW number) {
    for (QWindow* window : QGuiApplication::allWindows()) {
        const bool isOfWidget = window->inherits("QWidgetWindow");
        // handle() is tested first, as winId() would create a native window where there is none
        // yet.
        if (!isOfWidget && window->handle() && static_cast<ORX_WINDOW>(window->winId()) == number)
            return window;
    }
    return nullptr;
}

DialogOwner::DialogOwner(ORX_WINDOW owner) : widget(windowWithNumber(owner)), number(owner) {
    if (widget || !isNumberOfWindowSystem(number)) return;
    window = qtWindowWithNumber(number);
    if (window || number == ORX_DESKTOP_WINDOW) return;
    const std::unique_ptr<platform::X11Display> x11 = openX11Display();
    // The window has to have a place on the X11 display before a QWindow is made to stand for it.
    if (!x11 || !x11->PlaceOfWindow(number)) return;
    foreign.reset(QWindow::fromWinId(number));
    window = foreign.get();
}

DialogOwner::~DialogOwner() = default;

std::optional<QRect> DialogOwner::Place() const {
    if (widget) {
        const QWidget& top = *widget->window();
        return top.isMinimized() ? std::nullopt : std::optional(top.frameGeometry());
    }
    if (window && !foreign) return window->frameGeometry();
    const std::unique_ptr<platform::X11Display> x11 = foreign ? openX11Display() : nullptr;
    const std::optional<platform::X11Place> place = x11 ? x11->PlaceOfWindow(number) : std::nullopt;
    if (!place || !place->isVisible) return std::nullopt;
    // Turns the X11 place into Qt's scaled pixels: at a scale of 2, an x of 300 and a width of 800
    // become 150 and 400.
    const qreal scale = qApp->devicePixelRatio();
    return QRectF(place->x / scale, place->y / scale, place->width / scale, place->height / scale).toRect();
}

void DialogOwner::Adopt(QWidget& dialog) const {
    if (widget || !window) return;
    dialog.winId();  // creates its QWindow
    dialog.windowHandle()->setTransientParent(window);
}

void DialogOwner::Block(bool block) {
    // A second Block(true) keeps the open connection, and a second Block(false) does nothing.
    if (!foreign || block == (display != nullptr)) return;
    display = block ? openX11Display() : nullptr;
    if (display) display->KeepInputFrom(number);
}

void DialogOwner::Activate() const {
    if (widget && widget->isVisible()) widget->window()->activateWindow();
    if (window && !foreign && window->isVisible()) window->requestActivate();
    if (!foreign) return;
    if (const std::unique_ptr<platform::X11Display> x11 = openX11Display()) x11->Activate(number);
}
