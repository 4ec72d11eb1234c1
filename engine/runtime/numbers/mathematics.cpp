/*
 * Implements the mathematical builtins that work on typed numbers. The functions on a plain double
 * are wrapped by `ofFinite`, which keeps special values away from them, so their own checks deal
 * with finite numbers only. Arguments outside a function's domain raise an error instead of
 * returning a special value. Sgn and the Abs variants bypass the wrapper and have handlers of
 * their own, with one Abs instance for each number type.
 */
#include <cmath>
#include <cstdlib>
#include <limits>

#include "core/errors/error.h"
#include "runtime/builtins/adapter.h"

// The mathematical routines. An infinite argument, or one that is not a number, comes back unchanged.

namespace {

double sine(double number) {
    return std::sin(number);
}
double cosine(double number) {
    return std::cos(number);
}
double tangent(double number) {
    return std::tan(number);
}
double arcTangent(double number) {
    return std::atan(number);
}

// Zero is refused as well, since its logarithm would be minus infinity.
double logarithm(double number) {
    if (number <= 0) throw illegalCall("the number isn't above 0");
    return std::log(number);
}
double squareRoot(double number) {
    if (number < 0) throw illegalCall("the number is below 0");
    return std::sqrt(number);
}
double exponential(double number) {
    // Slightly below the natural logarithm of the largest double, so that std::exp can't reach
    // infinity for a number that passes.
    constexpr double firstTooLarge = 709.782712893;
    if (number >= firstTooLarge) throw illegalCall("the result is too large");
    return std::exp(number);
}

double wholeBelow(double number) {
    return std::floor(number);
}
double wholeTowardsZero(double number) {
    return std::trunc(number);
}

// Makes a separate handler from each function. Because the test comes first, Log of minus infinity
// returns minus infinity and doesn't raise the error for numbers up to 0.
template <double function(double)>
double ofFinite(orxContext&, double number) {
    return std::isfinite(number) ? function(number) : number;
}

int16_t sgn(orxContext&, double number) {
    // Negative zero equals 0 and so gives 0, although its sign bit is set.
    if (number == 0) return 0;
    return std::signbit(number) ? -1 : 1;
}

// The result has the type of the argument, so the lowest value has no counterpart: -32768 would
// need 32768, but an int16_t ends at 32767. absVariant can change to a larger type in that case;
// this function has to raise Overflow.
template <typename Number>
Number absWhole(orxContext&, Number number) {
    if (number == std::numeric_limits<Number>::min()) throw orxError(Message::Overflow);
    return static_cast<Number>(std::abs(number));
}
template <typename Number>
Number absFloating(orxContext&, Number number) {
    return std::fabs(number);
}

const BuiltinHandlers handlers{
    builtinHandler<BuiltinId::Sin, ofFinite<sine>>,
    builtinHandler<BuiltinId::Cos, ofFinite<cosine>>,
    builtinHandler<BuiltinId::Tan, ofFinite<tangent>>,
    builtinHandler<BuiltinId::Atn, ofFinite<arcTangent>>,
    builtinHandler<BuiltinId::Log, ofFinite<logarithm>>,
    builtinHandler<BuiltinId::Sqr, ofFinite<squareRoot>>,
    builtinHandler<BuiltinId::Exp, ofFinite<exponential>>,
    builtinHandler<BuiltinId::Int, ofFinite<wholeBelow>>,
    builtinHandler<BuiltinId::Fix, ofFinite<wholeTowardsZero>>,
    builtinHandler<BuiltinId::Sgn, sgn>,
    builtinHandler<BuiltinId::AbsInteger, absWhole<int16_t>>,
    builtinHandler<BuiltinId::AbsLong, absWhole<int32_t>>,
    builtinHandler<BuiltinId::AbsCurrency, absWhole<ORX_CURRENCY>>,
    builtinHandler<BuiltinId::AbsSingle, absFloating<float>>,
    builtinHandler<BuiltinId::AbsDouble, absFloating<double>>,
};

}  // namespace
