#include <cmath>
#include <cstdlib>
#include <limits>

#include "core/errors/error.h"
#include "runtime/builtins/adapter.h"

// The mathematical routines. An infinite argument, or one that is not a number, comes back unchanged.

namespace {

double Sine(double number) {
    return std::sin(number);
}
double Cosine(double number) {
    return std::cos(number);
}
double Tangent(double number) {
    return std::tan(number);
}
double ArcTangent(double number) {
    return std::atan(number);
}

double Logarithm(double number) {
    if (number <= 0) throw orxError(Message::IllegalFunctionCall);
    return std::log(number);
}
double SquareRoot(double number) {
    if (number < 0) throw orxError(Message::IllegalFunctionCall);
    return std::sqrt(number);
}
double Exponential(double number) {
    constexpr double firstTooLarge = 709.782712893;
    if (number >= firstTooLarge) throw orxError(Message::IllegalFunctionCall);
    return std::exp(number);
}

double WholeBelow(double number) {
    return std::floor(number);
}
double WholeTowardsZero(double number) {
    return std::trunc(number);
}

template <double function(double)>
double OfFinite(orxContext&, double number) {
    return std::isfinite(number) ? function(number) : number;
}

int16_t Sgn(orxContext&, double number) {
    if (number == 0) return 0;
    return std::signbit(number) ? -1 : 1;
}

template <typename Number>
Number AbsWhole(orxContext&, Number number) {
    if (number == std::numeric_limits<Number>::min()) throw orxError(Message::Overflow);
    return static_cast<Number>(std::abs(number));
}
template <typename Number>
Number AbsFloating(orxContext&, Number number) {
    return std::fabs(number);
}

const orxBuiltinHandlers handlers{
    orxHandler<orxBuiltinId::Sin, OfFinite<Sine>>,
    orxHandler<orxBuiltinId::Cos, OfFinite<Cosine>>,
    orxHandler<orxBuiltinId::Tan, OfFinite<Tangent>>,
    orxHandler<orxBuiltinId::Atn, OfFinite<ArcTangent>>,
    orxHandler<orxBuiltinId::Log, OfFinite<Logarithm>>,
    orxHandler<orxBuiltinId::Sqr, OfFinite<SquareRoot>>,
    orxHandler<orxBuiltinId::Exp, OfFinite<Exponential>>,
    orxHandler<orxBuiltinId::Int, OfFinite<WholeBelow>>,
    orxHandler<orxBuiltinId::Fix, OfFinite<WholeTowardsZero>>,
    orxHandler<orxBuiltinId::Sgn, Sgn>,
    orxHandler<orxBuiltinId::AbsInteger, AbsWhole<int16_t>>,
    orxHandler<orxBuiltinId::AbsLong, AbsWhole<int32_t>>,
    orxHandler<orxBuiltinId::AbsCurrency, AbsWhole<ORX_CURRENCY>>,
    orxHandler<orxBuiltinId::AbsSingle, AbsFloating<float>>,
    orxHandler<orxBuiltinId::AbsDouble, AbsFloating<double>>,
};

}  // namespace
