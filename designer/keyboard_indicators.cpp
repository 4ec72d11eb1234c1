/*
 * A label that reads the locks from the X11 display and refreshes when a key is released or the
 * program becomes active. Without a display the filter isn't installed, so ShowLocks runs only
 * when there is one.
 */
#include "designer/keyboard_indicators.h"

#include <QApplication>
#include <QEvent>

#include "platform/x11/x11_display.h"

KeyboardIndicators::KeyboardIndicators() {
    if (QApplication::platformName() == "xcb") display = platform::X11Display::Open();
    setVisible(display != nullptr);
    if (!display) return;
    qApp->installEventFilter(this);
    ShowLocks();
}

// Defined here, where X11Display is complete, as unique_ptr needs that to delete one.
KeyboardIndicators::~KeyboardIndicators() = default;

bool KeyboardIndicators::eventFilter(QObject* receiver, QEvent* event) {
    // Another program may have changed the locks while this one was inactive.
    if (event->type() == QEvent::KeyRelease || event->type() == QEvent::ApplicationActivate) ShowLocks();
    return QLabel::eventFilter(receiver, event);
}

void KeyboardIndicators::ShowLocks() {
    platform::KeyboardLocks locks = display->Locks();
    QStringList names;
    if (locks.caps) names << "CAPS";
    if (locks.num) names << "NUM";
    if (locks.scroll) names << "SCRL";
    setText(names.join("  "));
}
