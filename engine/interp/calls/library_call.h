#pragma once

#include "interp/calls/native_call.h"

// Calls a function that the module declares from a library. Integers are extended to 64 bits. A String result
// is a copy of the text, which the function owns.
void callLibrary(orxContext& context, const NativeCall& call, ORX_CALL& made);
