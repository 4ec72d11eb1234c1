#pragma once

#include <memory>
#include <string>

#include "platform/x11/x11_display.h"

class QApplication;
class QWidget;

// Whether a QApplication can be made, which ends the process when there is no display. Prints the reason if
// not.
bool hasDisplay(const char* program);

// The name of the display, such as ":0" or "wayland-0", by which programs recognise others on the same
// screens.
std::string nameOfDisplay();

// Waits until the window manager has placed a window: dialogs open in the middle of it.
void waitUntilPlaced(const QWidget& window);

// Makes the QApplication for macros of a host that has none. Returns the reason if no display answers, else
// null.
const char* makeApplicationOfMacros(std::unique_ptr<QApplication>& application);

// On Wayland, programs can't see or activate each other's windows. `blameWayland` throws an error that gives
// this reason if Wayland is the display.
bool isOnWayland();
void blameWayland(const char* whatItPrevents);

// Null: Qt doesn't use X11.
std::unique_ptr<platform::X11Display> openX11Display();
