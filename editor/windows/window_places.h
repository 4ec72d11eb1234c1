#pragma once

#include <QRect>

// Where the windows of the editor stand when they are arranged: the console at the bottom, the variables at
// the right.
struct WindowPlaces {
    QRect editors, console, variables;
};

WindowPlaces placesIn(const QSize& area, bool hasConsole, bool hasVariables);
