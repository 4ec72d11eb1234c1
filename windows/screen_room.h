#pragma once

class QWidget;

// Shrinks and moves a window that is about to open, so that it fits the screen. The screen may have become
// smaller since the last time, or the font larger.
void keepOnScreen(QWidget& window);

void restoreMinimized(QWidget& window);  // restores a minimized window to its former size

// Opens a dialog that stays open beside the work in the lower right corner of its window.
void placeInCorner(QWidget& dialog);
