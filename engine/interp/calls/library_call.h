#pragma once

#include "interp/calls/native_call.h"

// Calls a function that the module declares from a library. Whole numbers go out widened to 64 bits; a String
// result is a text that stays the function's own.
void callLibrary(orxContext& context, const NativeCall& call, ORX_CALL& made);
