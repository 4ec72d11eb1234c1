#pragma once

#include "interp/calls/native_call.h"

// Calls a member of an automation object by its id (early binding), with the arguments on the stack.
void oleInvokeMember(orxContext& context, const NativeCall& call, ORX_CALL& made);
