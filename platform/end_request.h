#pragma once

#include <functional>

namespace platform {

// For programs with windows, which would end at once when the session does, or when somebody kills them: they
// get some seconds to keep their work.

int awaitEndRequest();  // a descriptor that can be read from when the program is to end
void endAsRequested();  // to be called then, once the work is kept

// For programs on the console: before a signal ends one, its unfinished files are removed, and what others do
// for it, such as a database, is stopped.
void stopWorkBeforeEnd(std::function<void()> stopOthers);

}  // namespace platform
