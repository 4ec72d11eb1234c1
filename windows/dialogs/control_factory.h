#pragma once

#include <orx_windows.h>

class QWidget;

// The widget for a control that the engine describes; it is a DialogControl too.
QWidget* makeControl(const ORX_CONTROL& description, const ORX_DIALOG& dialog);
