#pragma once

#include <thread>

// The engine handles events in turns. A turn ends with the first report of a user's action, and later input
// is held back until the next turn.

// Handles events, or waits that long for one. False: none came. On a thread of its own, a macro waits for a
// report of its dialogs instead.
bool handleEvents(int milliseconds);

void endEventTurn(std::thread::id macro);      // called with each report
bool isEventTurnOver(std::thread::id macro);   // false outside of turns, when a host runs its own event loop
void forgetEventTurns(std::thread::id macro);  // called when the macro's last dialog has closed
