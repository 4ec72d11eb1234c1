#pragma once

#include <cstdint>

class Interpreter;

// Runs prepared code from where the current procedure goes on. Gives the result of a run that ends, and
// throws the errors of the macro.
int16_t runLoop(Interpreter& interpreter);
