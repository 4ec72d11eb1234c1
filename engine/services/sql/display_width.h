#pragma once

#include <cstdint>

// The characters that a value of a result's column takes as text. Longer values are cut to it.
uint32_t sqlDisplayWidth(int16_t sqlType, uint64_t precision);
