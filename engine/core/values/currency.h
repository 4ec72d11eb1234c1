#pragma once

#include <cstdint>

#include "core/orx.h"

// Arithmetic with Currency, which counts ten-thousandths. Results are exact where they can be and otherwise
// rounded to the nearest, halves to the even neighbour; a result out of range raises Overflow.

inline constexpr ORX_CURRENCY currencyUnit = 10000;

double currencyToDouble(ORX_CURRENCY value);
float currencyToSingle(ORX_CURRENCY value);
std::int16_t currencyToInteger(ORX_CURRENCY value);
std::int32_t currencyToLong(ORX_CURRENCY value);

ORX_CURRENCY doubleToCurrency(double value);  // also for Single
constexpr ORX_CURRENCY longToCurrency(std::int32_t value) {
    return value * currencyUnit;
}

ORX_CURRENCY currencyAdd(ORX_CURRENCY left, ORX_CURRENCY right);
ORX_CURRENCY currencySubtract(ORX_CURRENCY left, ORX_CURRENCY right);
ORX_CURRENCY currencyMultiply(ORX_CURRENCY left, ORX_CURRENCY right);
ORX_CURRENCY currencyNegate(ORX_CURRENCY value);

ORX_CURRENCY currencyInt(ORX_CURRENCY value);             // the next whole amount below
constexpr ORX_CURRENCY currencyFix(ORX_CURRENCY value) {  // the whole amount towards zero
    return value - value % currencyUnit;
}
