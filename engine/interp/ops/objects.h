#pragma once

#include "core/memory/layout.h"
#include "core/threads/lock.h"

class Interpreter;

// Guards the replacement of objects, so that it is dropped once, and after other threads have added their
// references.
inline constinit ReentrantLock objectVariablesLock;

// Adds a reference until the statement has ended.
void protectObject(Interpreter& interpreter, void* object, uint16_t classHandle);

// The object of a variable, which is created if the variable is declared As New.
uint32_t findObject(Interpreter& interpreter, ObjectCell* variable, bool isNeeded);
