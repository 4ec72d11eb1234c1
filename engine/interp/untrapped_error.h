#pragma once

#include "core/errors/error.h"

class Interpreter;

// The error as whoever runs the macro is told of it: also what failed, and what to do. Macros that trap it
// get its own text alone.
orxError explainedError(Interpreter& run, const orxError& error);
