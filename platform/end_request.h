#pragma once

#include <functional>

namespace platform {

// Signals that end the program (SIGTERM, SIGINT) leave it six seconds to save its work.

int awaitEndRequest();  // a descriptor that becomes readable with the first signal
void endAsRequested();  // by that signal, once the work is saved

// For programs without windows, also for SIGHUP: before the program ends, its temporary files are removed and
// `stopOthers` is called, which cancels what databases do for it.
void stopWorkBeforeEnd(std::function<void()> stopOthers);

}  // namespace platform
