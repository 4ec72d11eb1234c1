#pragma once

#include "core/memory/layout.h"
#include "core/threads/lock.h"

class Interpreter;

// Of two threads that replace one object only one may drop it, and not before others that read it have
// theirs.
inline constinit ReentrantLock objectVariablesLock;

// Gives the object of a variable that has none, or whose object is to be checked: makes it, when the variable
// asks for that.
// Takes a reference for as long as the statement lasts.
void protectObject(Interpreter& interpreter, void* object, uint16_t classHandle);

uint32_t findObject(Interpreter& interpreter, ObjectCell* variable, bool isNeeded);
