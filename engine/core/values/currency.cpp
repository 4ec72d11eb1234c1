#include "core/values/currency.h"

#include <cmath>
#include <limits>

#include "core/errors/error.h"

namespace {

__extension__ using Wide = __int128;

template <typename Target>
Target Narrow(Wide value) {
    if (value < std::numeric_limits<Target>::min() || value > std::numeric_limits<Target>::max()) {
        throw orxError(Message::Overflow);
    }
    return static_cast<Target>(value);
}

Wide DivideByUnit(Wide dividend) {
    constexpr int half = orxCurrencyUnit / 2;
    Wide quotient = dividend / orxCurrencyUnit;
    int remainder = static_cast<int>(dividend - quotient * orxCurrencyUnit);
    bool odd = quotient % 2 != 0;
    if (remainder > half || (remainder == half && odd)) return quotient + 1;
    if (remainder < -half || (remainder == -half && odd)) return quotient - 1;
    return quotient;
}

}  // namespace

double orxCurrencyToDouble(ORX_CURRENCY value) {
    return static_cast<double>(static_cast<long double>(value) / orxCurrencyUnit);
}

float orxCurrencyToSingle(ORX_CURRENCY value) {
    return static_cast<float>(static_cast<long double>(value) / orxCurrencyUnit);
}

std::int16_t orxCurrencyToInteger(ORX_CURRENCY value) {
    return Narrow<std::int16_t>(DivideByUnit(value));
}

std::int32_t orxCurrencyToLong(ORX_CURRENCY value) {
    return Narrow<std::int32_t>(DivideByUnit(value));
}

ORX_CURRENCY orxDoubleToCurrency(double value) {
    long double count = std::rint(static_cast<long double>(value) * orxCurrencyUnit);
    if (!(count >= -0x1p63L && count < 0x1p63L)) throw orxError(Message::Overflow);
    return static_cast<ORX_CURRENCY>(count);
}

ORX_CURRENCY orxCurrencyAdd(ORX_CURRENCY left, ORX_CURRENCY right) {
    ORX_CURRENCY sum;
    if (__builtin_add_overflow(left, right, &sum)) throw orxError(Message::Overflow);
    return sum;
}

ORX_CURRENCY orxCurrencySubtract(ORX_CURRENCY left, ORX_CURRENCY right) {
    ORX_CURRENCY difference;
    if (__builtin_sub_overflow(left, right, &difference)) throw orxError(Message::Overflow);
    return difference;
}

ORX_CURRENCY orxCurrencyMultiply(ORX_CURRENCY left, ORX_CURRENCY right) {
    return Narrow<ORX_CURRENCY>(DivideByUnit(static_cast<Wide>(left) * right));
}

ORX_CURRENCY orxCurrencyNegate(ORX_CURRENCY value) {
    return orxCurrencySubtract(0, value);
}

ORX_CURRENCY orxCurrencyInt(ORX_CURRENCY value) {
    ORX_CURRENCY whole = orxCurrencyFix(value);
    return whole > value ? orxCurrencySubtract(whole, orxCurrencyUnit) : whole;
}
