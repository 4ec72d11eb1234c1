/*
 * Walks through the subwindows in the order of their last use while Ctrl is held. A filter on the
 * application turns Ctrl+Tab into steps of Show, which works on a list taken at the first step,
 * because each activation changes the history. Releasing Ctrl or leaving the application calls
 * End, which settles the order.
 */
#include "windows/menus/window_switch.h"

#include <QApplication>
#include <QKeyEvent>
#include <QMdiArea>
#include <QMdiSubWindow>

WindowSwitch::WindowSwitch(QMdiArea& windowArea) : QObject(&windowArea), area(windowArea) {
    qApp->installEventFilter(this);
}

bool WindowSwitch::eventFilter(QObject*, QEvent* event) {
    if (event->type() == QEvent::ApplicationDeactivate) End();
    if (event->type() != QEvent::KeyPress && event->type() != QEvent::KeyRelease) return false;
    const auto& key = static_cast<const QKeyEvent&>(*event);
    if (event->type() == QEvent::KeyRelease) {
        if (key.key() == Qt::Key_Control) End();
        return false;
    }
    const bool isTab = key.key() == Qt::Key_Tab || key.key() == Qt::Key_Backtab;
    // Shift is ignored here, as Shift+Tab usually arrives as Backtab and so already tells the
    // direction.
    const bool isWithCtrl = (key.modifiers() & ~Qt::ShiftModifier) == Qt::ControlModifier;
    if (!isTab || !isWithCtrl || QApplication::activeWindow() != area.window() ||
        QApplication::activePopupWidget())
        return false;
    Show(key.key() == Qt::Key_Tab ? 1 : -1);
    return true;
}

void WindowSwitch::Show(int step) {
    if (!IsUnderWay()) {
        windows.clear();
        // The history ends with the window used last, so prepending puts that one first.
        for (QMdiSubWindow* window : area.subWindowList(QMdiArea::ActivationHistoryOrder))
            if (!window->isHidden()) windows.prepend(window);
        shown = 0;
    }
    if (windows.isEmpty()) return;
    // Adding the size keeps the index from becoming negative: with 3 windows, a step of -1 from 0
    // gives (0 - 1 + 3) % 3 = 2.
    shown = (shown + step + windows.size()) % windows.size();
    area.setActiveSubWindow(windows[shown]);
}

// Until another window was clicked on, or this one closed.
bool WindowSwitch::IsUnderWay() const {
    return !windows.isEmpty() && windows[shown] && windows[shown] == area.currentSubWindow();
}

// The next Ctrl+Tab leads back, and not to a window that was only passed. What lies beside the chosen one
// stays in sight.
void WindowSwitch::End() {
    if (IsUnderWay()) {
        QMdiSubWindow* chosen = windows[shown];
        const QList<QMdiSubWindow*> lowestFirst = area.subWindowList(QMdiArea::StackingOrder);
        // Activating the starting window and then the chosen one makes them the last two in the
        // history. The starting one may have been closed meanwhile, which leaves its pointer null.
        if (windows.front()) area.setActiveSubWindow(windows.front());
        area.setActiveSubWindow(chosen);
        // The activations above change the stacking, so the order noted before them is restored
        // from the bottom up.
        for (QMdiSubWindow* window : lowestFirst) window->raise();
        if (chosen->isMinimized()) chosen->showNormal();
    }
    windows.clear();
}
