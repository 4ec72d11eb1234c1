#pragma once

#include "core/memory/layout.h"
#include "core/threads/lock.h"

class orxInterpreter;

// Of two threads that replace one object only one may drop it, and not before others that read it have
// theirs.
inline constinit orxLock objectVariablesLock;

// Gives the object of a variable that has none, or whose object is to be checked: makes it, when the variable
// asks for that.
// Takes a reference for as long as the statement lasts.
void orxProtectObject(orxInterpreter& interpreter, void* object, uint16_t classHandle);

uint32_t orxFindObject(orxInterpreter& interpreter, orxObjectCell* variable, bool isNeeded);
