#include "core/values/arithmetic.h"

namespace orxArithmetic {

double power(double base, double exponent) {
    if (!std::isfinite(base)) return base;
    if (!std::isfinite(exponent)) return exponent;
    if (base < 0 && std::floor(exponent) != exponent) fail(5);
    if (base == 0 && exponent < 0) fail(5);
    double result = std::pow(base, exponent);
    if (std::isinf(result)) fail(6);
    return result;
}

}  // namespace orxArithmetic
