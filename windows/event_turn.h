#pragma once

#include <thread>

// The engine lets events come in turns. A turn ends with the first report of what the user did, and input
// that comes later stays back until the next one.

// Waits that long for an event when there are none. False: nothing came. For a macro on another thread than
// that of the windows, events come by themselves, and it waits for a report of its own dialogs.
bool handleEvents(int milliseconds);

void endEventTurn(std::thread::id macro);      // there is a report for it
bool isEventTurnOver(std::thread::id macro);   // false outside turns too, when a host runs its own loop
void forgetEventTurns(std::thread::id macro);  // it has no dialogs any more
