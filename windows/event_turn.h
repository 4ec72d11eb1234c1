#pragma once

// The engine lets events come in turns. A turn ends with the first report of what the user did, and input
// that comes later stays back until the next one.

bool handleEvents(int milliseconds);  // waits that long for one when there are none. False: nothing came

void endEventTurn();     // there is a report
bool isEventTurnOver();  // false outside turns too, when a host runs its own loop
