#pragma once

#include <cstdint>

#include "core/errors/error.h"

class FailedStatement;
class orxInstance;

// The error as whoever runs the macro is told of it: also which built-in function failed, or what to do.
// Macros that trap it get its own text alone.
orxError explainedError(orxInstance& instance, const orxError& error, uint32_t failedBuiltin,
                        const FailedStatement& statement);
