#pragma once

#include <orx.h>

class QWidget;

// The engine and its hosts know windows by numbers. No number is used twice.

ORX_WINDOW numberOfWindow(QWidget& window);    // gives it one when it has none yet
QWidget* windowWithNumber(ORX_WINDOW number);  // null: it is gone, or the desktop
