#pragma once

class QWidget;

// Makes a window that is about to open as small as its screen, and moves it inside. The screen may have
// become smaller since the window stood where it opens, or its font larger.
void keepOnScreen(QWidget& window);
