#pragma once

#include <cstdint>

#include "core/errors/error.h"

// Checks of the arguments for a part of a text.

inline void checkStart(int16_t start) {
    if (start <= 0) throw illegalCall("positions count from 1");
}
inline void checkLength(int16_t length) {
    if (length < 0) throw illegalCall("a length is 0 or more");
}
