#pragma once

#include <memory>
#include <string>

#include "platform/x11/x11_display.h"

class QApplication;
class QWidget;

// For programs with windows, before they make their QApplication, which would end the process. False: it has
// told the user why.
bool hasDisplay(const char* program);

// By which programs know those on the same screens: others would show there what was asked for here.
std::string nameOfDisplay();

// Dialogs stand in the middle of the main window, so it needs its place before the first one opens.
void waitUntilPlaced(const QWidget& window);

// For a host without one. Says why there is none: no display answers.
const char* makeApplicationOfMacros(std::unique_ptr<QApplication>& application);

// Wayland keeps programs apart: they neither see nor reach each other's windows. Throws, so that the macro
// gets an error that says so, where that is the reason for what can't be done.
bool isOnWayland();
void blameWayland(const char* whatItPrevents);

// Null: the program's windows are not on one.
std::unique_ptr<platform::X11Display> openX11Display();
