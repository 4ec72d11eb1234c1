#pragma once

class QDialog;
class QWidget;

// Makes a window that is about to open as small as its screen, and moves it inside. The screen may have
// become smaller since the window stood where it opens, or its font larger.
void keepOnScreen(QWidget& window);

void showAgain(QWidget& window);  // that may be minimized: as large as it was before

// Where the screen is lower than a dialog, its pages scroll, or all that stands above its buttons.
void letScrollOnLowScreen(QDialog& dialog);
