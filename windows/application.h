#pragma once

#include <memory>

#include "platform/x11/x11_display.h"

class QWidget;

// For programs with windows, before they make their QApplication, which would end the process. False: it has
// told the user why.
bool hasDisplay(const char* program);

// Dialogs stand in the middle of the main window, so it needs its place before the first one opens.
void waitUntilPlaced(const QWidget& window);

// Says why this thread can't show windows. Null: it can, and there is a QApplication from now on, the host's
// own or another one.
const char* problemWithWindows();

// Ends the QApplication that was made for macros. It can't last until the program ends: Qt would miss what it
// has destroyed by then. A text on the clipboard goes to the desktop's clipboard manager.
void endApplicationOfMacros();

// Wayland keeps programs apart: they neither see nor reach each other's windows. Throws, so that the macro
// gets an error that says so, where that is the reason for what can't be done.
bool isOnWayland();
void blameWayland(const char* whatItPrevents);

// Null: the program's windows are not on one.
std::unique_ptr<platform::X11Display> openX11Display();
