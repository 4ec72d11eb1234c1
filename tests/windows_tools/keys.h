#pragma once

#include <QString>

// Presses keys as a user does: whatever has the focus gets them, and mnemonics and shortcuts work. The keys
// are written as in a shortcut and separated by spaces: "Alt+N Tab Space Ctrl+A".
void pressKeys(const QString& keys);

void typeText(const QString& text);
