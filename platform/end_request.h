#pragma once

namespace platform {

// For programs with windows, which would end at once when the session does, or when somebody kills them: they
// get some seconds to keep their work.

int awaitEndRequest();  // a descriptor that can be read from when the program is to end
void endAsRequested();  // to be called then, once the work is kept

}  // namespace platform
