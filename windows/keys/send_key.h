#pragma once

#include <QEvent>
#include <QString>

class QWindow;

// Gives a key to a window of this program as if it came from the keyboard, so that shortcuts and mnemonics
// work.
void sendKey(QWindow* window, QEvent::Type type, int key, Qt::KeyboardModifiers modifiers,
             const QString& text, bool repeats = false);
