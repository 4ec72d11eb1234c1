/*
 * Checks the operands before std::pow, so that it gets finite ones and an infinite result means
 * overflow.
 */
#include "core/values/arithmetic.h"

namespace arithmetic {

double power(double base, double exponent) {
    if (!std::isfinite(base)) return base;
    if (!std::isfinite(exponent)) return exponent;
    // -8 to the power of 0.5 fails, to that of 3 gives -512.
    if (base < 0 && std::floor(exponent) != exponent) fail(Message::IllegalFunctionCall);
    if (base == 0 && exponent < 0) fail(Message::IllegalFunctionCall);
    double result = std::pow(base, exponent);
    if (std::isinf(result)) fail(Message::Overflow);
    return result;
}

}  // namespace arithmetic
