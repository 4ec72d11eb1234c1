#pragma once

#include <emmintrin.h>

#include <bit>
#include <cmath>
#include <limits>

#include "core/codes/types.h"
#include "core/values/arithmetic.h"
#include "core/values/operators.h"

// The operators that most macros spend their time in, for Variants with Integers, Longs and Doubles. They
// give false, and change nothing, where the result needs a wider type or is an error: the general way finds
// out.

namespace orxQuickly {

inline int32_t WholeOf(const ORX_VARIANT& number) {
    return number.type == ORX_VT_INTEGER ? number.asInteger : number.asLong;
}
inline double DoubleOf(const ORX_VARIANT& number) {
    return number.type == ORX_VT_DOUBLE ? number.asDouble : WholeOf(number);
}

// In one piece: reading the Variant right after it was written in two makes the processor wait.
inline void PutBits(ORX_VARIANT& to, ORX_VARTYPE type, uint64_t value) {
    _mm_storeu_si128(reinterpret_cast<__m128i*>(&to), _mm_set_epi64x(int64_t(value), int64_t(type)));
}
inline void Put(ORX_VARIANT& to, ORX_VARTYPE type, double value) {
    PutBits(to, type, std::bit_cast<uint64_t>(value));
}
inline void Put(ORX_VARIANT& to, ORX_VARTYPE type, int32_t value) {
    PutBits(to, type, uint32_t(value));
}
inline void Put(ORX_VARIANT& to, ORX_VARTYPE type, int16_t value) {
    PutBits(to, type, uint16_t(value));
}

template <const orxOperator& operation, typename T>
bool ComputeIn(ORX_VARTYPE type, ORX_VARIANT& to, T left, T right) {
    using namespace orxOperators;
    T result;
    int16_t error = 0;
    if constexpr (&operation == &plus) {
        error = orxArithmetic::add(left, right, result);
    } else if constexpr (&operation == &subtraction) {
        error = orxArithmetic::subtract(left, right, result);
    } else if constexpr (&operation == &multiplication) {
        error = orxArithmetic::multiply(left, right, result);
        if (std::is_same_v<T, int32_t> && result == std::numeric_limits<T>::min()) return false;
    } else {
        if (std::is_same_v<T, double> && !std::isfinite(left - right)) return false;
        bool holds = &operation == &equal         ? left == right
                     : &operation == &notEqual    ? left != right
                     : &operation == &less        ? left < right
                     : &operation == &lessOrEqual ? left <= right
                     : &operation == &greater     ? left > right
                                                  : left >= right;
        Put(to, ORX_VT_INTEGER, int16_t(-holds));
        return true;
    }
    if (error) return false;
    Put(to, type, result);
    return true;
}

template <const orxOperator& operation>
inline constexpr bool isQuick =
    &operation == &orxOperators::plus || &operation == &orxOperators::subtraction ||
    &operation == &orxOperators::multiplication || &operation == &orxOperators::equal ||
    &operation == &orxOperators::notEqual || &operation == &orxOperators::less ||
    &operation == &orxOperators::lessOrEqual || &operation == &orxOperators::greater ||
    &operation == &orxOperators::greaterOrEqual;

template <const orxOperator& operation>
bool Compute(ORX_VARIANT& to, const ORX_VARIANT& left, const ORX_VARIANT& right) {
    if constexpr (isQuick<operation>) {
        constexpr auto types = [](unsigned l, unsigned r) { return l * 8 + r; };
        if ((left.type | right.type) >= 8) return false;
        switch (types(left.type, right.type)) {
            case types(ORX_VT_INTEGER, ORX_VT_INTEGER):
                return ComputeIn<operation>(ORX_VT_INTEGER, to, left.asInteger, right.asInteger);
            case types(ORX_VT_INTEGER, ORX_VT_LONG):
            case types(ORX_VT_LONG, ORX_VT_INTEGER):
            case types(ORX_VT_LONG, ORX_VT_LONG):
                return ComputeIn<operation>(ORX_VT_LONG, to, WholeOf(left), WholeOf(right));
            case types(ORX_VT_INTEGER, ORX_VT_DOUBLE):
            case types(ORX_VT_LONG, ORX_VT_DOUBLE):
            case types(ORX_VT_DOUBLE, ORX_VT_INTEGER):
            case types(ORX_VT_DOUBLE, ORX_VT_LONG):
            case types(ORX_VT_DOUBLE, ORX_VT_DOUBLE):
                return ComputeIn<operation>(ORX_VT_DOUBLE, to, DoubleOf(left), DoubleOf(right));
            default: return false;
        }
    }
    return false;
}

}  // namespace orxQuickly
