#pragma once

#include "interp/calls/native_call.h"

// Calls a member that an automation object knows by its id, with the arguments on the stack.
void oleInvokeMember(orxContext& context, const NativeCall& call, ORX_CALL& made);
