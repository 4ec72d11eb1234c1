#pragma once

#include "core/memory/layout.h"

class orxInterpreter;

// Gives the object of a variable that has none, or whose object is to be checked: makes it, when the variable
// asks for that.
uint32_t orxFindObject(orxInterpreter& interpreter, orxObjectCell* variable, bool isNeeded);
