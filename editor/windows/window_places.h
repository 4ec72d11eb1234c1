#pragma once

#include <QRect>

// Where the windows of the editor stand when they are arranged: the console at the bottom, the variables at
// the right.
struct WindowPlaces {
    QRect editors, console, variables;
};

// The console has room for its last lines also in a low area; 0: there is none.
WindowPlaces placesIn(const QSize& area, int leastConsoleHeight, bool hasVariables);
