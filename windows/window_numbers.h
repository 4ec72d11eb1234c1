#pragma once

#include <orx.h>

class QWidget;

// The engine knows windows by numbers. Windows of hosts have those of the window system, and the suite's own
// windows have larger ones. No number is used twice.

ORX_WINDOW numberOfWindow(QWidget& window);    // gives it one when it has none yet
QWidget* windowWithNumber(ORX_WINDOW number);  // null: it was closed, is the desktop, or is no widget
bool isNumberOfWindowSystem(ORX_WINDOW number);
