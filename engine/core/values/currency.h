#pragma once

#include <cstdint>

#include "core/orx.h"

// Arithmetic with Currency, which counts ten-thousandths. Results are exact where they can be and otherwise
// rounded to the nearest, halves to the even neighbour; a result out of range raises Overflow.

inline constexpr ORX_CURRENCY orxCurrencyUnit = 10000;

double orxCurrencyToDouble(ORX_CURRENCY value);
float orxCurrencyToSingle(ORX_CURRENCY value);
std::int16_t orxCurrencyToInteger(ORX_CURRENCY value);
std::int32_t orxCurrencyToLong(ORX_CURRENCY value);

ORX_CURRENCY orxDoubleToCurrency(double value);  // also for Single
constexpr ORX_CURRENCY orxLongToCurrency(std::int32_t value) {
    return value * orxCurrencyUnit;
}

ORX_CURRENCY orxCurrencyAdd(ORX_CURRENCY left, ORX_CURRENCY right);
ORX_CURRENCY orxCurrencySubtract(ORX_CURRENCY left, ORX_CURRENCY right);
ORX_CURRENCY orxCurrencyMultiply(ORX_CURRENCY left, ORX_CURRENCY right);
ORX_CURRENCY orxCurrencyNegate(ORX_CURRENCY value);

ORX_CURRENCY orxCurrencyInt(ORX_CURRENCY value);             // the next whole amount below
constexpr ORX_CURRENCY orxCurrencyFix(ORX_CURRENCY value) {  // the whole amount towards zero
    return value - value % orxCurrencyUnit;
}
