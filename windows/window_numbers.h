#pragma once

#include <orx.h>

class QWidget;

// The engine knows windows by numbers. Hosts name theirs by those of the window system. The suite's own
// numbers lie above these, and none is used twice.

ORX_WINDOW numberOfWindow(QWidget& window);    // gives it one when it has none yet
QWidget* windowWithNumber(ORX_WINDOW number);  // null: it is gone, the desktop, or no widget
bool isNumberOfWindowSystem(ORX_WINDOW number);
