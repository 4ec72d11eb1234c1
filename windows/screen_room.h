#pragma once

class QWidget;

// Makes a window that is about to open as small as its screen, and moves it inside. The screen may have
// become smaller since the window stood where it opens, or its font larger.
void keepOnScreen(QWidget& window);

void showAgain(QWidget& window);  // that may be minimized: as large as it was before

// Opens a dialog that stays open beside the work in the lower right corner of its window.
void placeInCorner(QWidget& dialog);
