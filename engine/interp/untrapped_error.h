#pragma once

#include "core/errors/error.h"

class Interpreter;

// Adds to an untrapped error which statement or value has caused it, and what to do. Macros that trap the
// error get its plain text.
orxError explainedError(Interpreter& run, const orxError& error);
