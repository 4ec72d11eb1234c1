#pragma once

#include <string>
#include <string_view>

#include "core/orx.h"

// What macros exchange with the host's console. The host may interrupt the macro in place of an answer. The
// routine that asked then keeps what it needs and returns at once; it is called again when the macro goes on,
// and asks again.

// Shows a line, or with `reply` asks for one. Gives ORX_INTERRUPTED when the host wants that, else 0. Raises
// 51 when the host has neither a console nor windows.
ORX_ERROR userIO(orxThread& thread, std::string_view text, std::string* reply = nullptr);

// Hands a text to the host's emit callback, which has to be there.
void emitText(orxThread& thread, std::string_view text, uint16_t flags);

// Whether the routine has to return, after the host answered so.
bool isInterrupted(orxThread& thread, ORX_ERROR answer);
