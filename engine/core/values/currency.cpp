/*
 * Computes with amounts as 64-bit counts of ten-thousandths. Products and conversions to whole
 * numbers pass through 128 bits, where divideByUnit rounds and narrow checks the range; sums and
 * differences are checked directly.
 */
#include "core/values/currency.h"

#include <cmath>
#include <limits>

#include "core/errors/error.h"

namespace {

__extension__ using Wide = __int128;

template <typename Target>
Target narrow(Wide value) {
    if (value < std::numeric_limits<Target>::min() || value > std::numeric_limits<Target>::max()) {
        throw orxError(Message::Overflow);
    }
    return static_cast<Target>(value);
}

Wide divideByUnit(Wide dividend) {
    constexpr int half = currencyUnit / 2;
    Wide quotient = dividend / currencyUnit;
    // Has the sign of the dividend, hence a branch for each direction. 25000 leaves 5000 with the
    // even quotient 2 and stays 2; 35000 gives 4, and -35000 gives -4.
    int remainder = static_cast<int>(dividend - quotient * currencyUnit);
    bool odd = quotient % 2 != 0;
    if (remainder > half || (remainder == half && odd)) return quotient + 1;
    if (remainder < -half || (remainder == -half && odd)) return quotient - 1;
    return quotient;
}

}  // namespace

double currencyToDouble(ORX_CURRENCY value) {
    return static_cast<double>(static_cast<long double>(value) / currencyUnit);
}

float currencyToSingle(ORX_CURRENCY value) {
    return static_cast<float>(static_cast<long double>(value) / currencyUnit);
}

std::int16_t currencyToInteger(ORX_CURRENCY value) {
    return narrow<std::int16_t>(divideByUnit(value));
}

std::int32_t currencyToLong(ORX_CURRENCY value) {
    return narrow<std::int32_t>(divideByUnit(value));
}

ORX_CURRENCY doubleToCurrency(double value) {
    // rint follows the current rounding direction, so halves go to the even neighbour while that
    // is to the nearest.
    long double count = std::rint(static_cast<long double>(value) * currencyUnit);
    // Written as a negation so that NaN fails too. The upper limit itself doesn't fit, the lower
    // one does.
    if (!(count >= -0x1p63L && count < 0x1p63L)) throw orxError(Message::Overflow);
    return static_cast<ORX_CURRENCY>(count);
}

ORX_CURRENCY currencyAdd(ORX_CURRENCY left, ORX_CURRENCY right) {
    ORX_CURRENCY sum;
    if (__builtin_add_overflow(left, right, &sum)) throw orxError(Message::Overflow);
    return sum;
}

ORX_CURRENCY currencySubtract(ORX_CURRENCY left, ORX_CURRENCY right) {
    ORX_CURRENCY difference;
    if (__builtin_sub_overflow(left, right, &difference)) throw orxError(Message::Overflow);
    return difference;
}

ORX_CURRENCY currencyMultiply(ORX_CURRENCY left, ORX_CURRENCY right) {
    // The product counts units of both factors, so one is divided away: 15000 times 20000 becomes
    // 30000, for 1.5 times 2.
    return narrow<ORX_CURRENCY>(divideByUnit(static_cast<Wide>(left) * right));
}

ORX_CURRENCY currencyNegate(ORX_CURRENCY value) {
    // The smallest amount has no positive counterpart and raises Overflow.
    return currencySubtract(0, value);
}

ORX_CURRENCY currencyInt(ORX_CURRENCY value) {
    ORX_CURRENCY whole = currencyFix(value);
    // For -15000 currencyFix gives -10000, which is above it, so the result is -20000.
    return whole > value ? currencySubtract(whole, currencyUnit) : whole;
}
