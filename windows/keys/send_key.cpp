#include "windows/keys/send_key.h"

#include <qtguiglobal.h>

// Qt exports this function for its own tests, without a public declaration.
QT_BEGIN_NAMESPACE
Q_GUI_EXPORT void qt_handleKeyEvent(QWindow* window, QEvent::Type type, int key,
                                    Qt::KeyboardModifiers modifiers, const QString& text, bool repeats,
                                    ushort count);
QT_END_NAMESPACE

void sendKey(QWindow* window, QEvent::Type type, int key, Qt::KeyboardModifiers modifiers,
             const QString& text, bool repeats) {
    qt_handleKeyEvent(window, type, key, modifiers, text, repeats, 1);
}
