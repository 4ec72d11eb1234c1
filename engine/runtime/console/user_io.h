#pragma once

#include <string>
#include <string_view>

#include "core/orx.h"

// Input and output of macros through the host's console. The host may interrupt the macro instead of
// answering. The routine then returns at once, and is called again when the macro goes on.

// Shows a line, or asks for one with `reply`. Returns 0 or ORX_INTERRUPTED. Raises 51 when the host has
// neither a console nor windows.
ORX_ERROR userIO(orxThread& thread, std::string_view text, std::string* reply = nullptr);

// Calls the host's emit callback, which has to exist.
void emitText(orxThread& thread, std::string_view text, uint16_t flags);

// Whether the host's answer interrupts the routine.
bool isInterrupted(orxThread& thread, ORX_ERROR answer);
