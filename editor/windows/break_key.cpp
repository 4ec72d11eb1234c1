#include "editor/windows/break_key.h"

#include <QApplication>
#include <QKeyEvent>
#include <QWidget>
#include <QWindow>
#include <utility>

// Qt has no key code for Ctrl+Break, which X11 reports as a key of its own.
static bool isBreak(const QKeyEvent& key) {
    constexpr quint32 breakSymbol = 0xff6b;
    return key.nativeVirtualKey() == breakSymbol ||
           (key.key() == Qt::Key_Pause && key.modifiers() & Qt::ControlModifier);
}

// Qt calls the last installed filter first, so this one precedes the dialog's, which holds back keys while
// the dialog's function runs.
void BreakKey::Listen() {
    qApp->installEventFilter(this);
}

bool BreakKey::Take() {
    return std::exchange(wasPressed, false);
}

bool BreakKey::eventFilter(QObject* receiver, QEvent* event) {
    if (event->type() != QEvent::KeyPress || !receiver->isWindowType() ||
        receiver == mainWindow.windowHandle())
        return false;
    if (!isBreak(dynamic_cast<const QKeyEvent&>(*event))) return false;
    wasPressed = true;
    return true;
}
