#pragma once

#include <cstdint>

class Interpreter;

// Runs prepared code from the current position of the procedure. Returns the result of the run, and throws
// errors of the macro.
int16_t runLoop(Interpreter& interpreter);
