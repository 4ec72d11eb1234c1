#pragma once

#include <QString>

class QWidget;

// Presses keys as a user does: whatever has the focus gets them, and mnemonics and shortcuts work. The keys
// are written as in a shortcut and separated by spaces: "Alt+N Tab Space Ctrl+A".
void pressKeys(const QString& keys);

void typeText(const QString& text);

// Waits until keys reach this window, which may be active before any of its controls has the focus.
[[nodiscard]] bool waitForFocusIn(const QWidget& window);
