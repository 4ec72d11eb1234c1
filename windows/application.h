#pragma once

#include <memory>

#include "platform/x11/x11_display.h"

// Says why this thread can't show windows. Null: it can, and there is a QApplication from now on: the host's
// own, or one that lasts until the program ends.
const char* problemWithWindows();

// Null: the program's windows are not on one.
std::unique_ptr<platform::X11Display> openX11Display();
