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

enum class Form {
    None,
    Sum,
    Difference,
    Product,
    Quotient,
    WholeQuotient,
    Remainder,
    Equal,
    NotEqual,
    Less,
    LessOrEqual,
    Greater,
    GreaterOrEqual
};

template <const orxOperator& operation>
inline constexpr Form formOf = Form::None;
template <>
inline constexpr Form formOf<orxOperators::plus> = Form::Sum;
template <>
inline constexpr Form formOf<orxOperators::subtraction> = Form::Difference;
template <>
inline constexpr Form formOf<orxOperators::multiplication> = Form::Product;
template <>
inline constexpr Form formOf<orxOperators::division> = Form::Quotient;
template <>
inline constexpr Form formOf<orxOperators::integerDivision> = Form::WholeQuotient;
template <>
inline constexpr Form formOf<orxOperators::modulo> = Form::Remainder;
template <>
inline constexpr Form formOf<orxOperators::equal> = Form::Equal;
template <>
inline constexpr Form formOf<orxOperators::notEqual> = Form::NotEqual;
template <>
inline constexpr Form formOf<orxOperators::less> = Form::Less;
template <>
inline constexpr Form formOf<orxOperators::lessOrEqual> = Form::LessOrEqual;
template <>
inline constexpr Form formOf<orxOperators::greater> = Form::Greater;
template <>
inline constexpr Form formOf<orxOperators::greaterOrEqual> = Form::GreaterOrEqual;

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
inline void Put(ORX_VARIANT& to, ORX_VARTYPE type, float value) {
    PutBits(to, type, std::bit_cast<uint32_t>(value));
}
inline void Put(ORX_VARIANT& to, ORX_VARTYPE type, int32_t value) {
    PutBits(to, type, uint32_t(value));
}
inline void Put(ORX_VARIANT& to, ORX_VARTYPE type, int16_t value) {
    PutBits(to, type, uint16_t(value));
}

template <Form form, typename T>
bool Holds(T left, T right) {
    switch (form) {
        case Form::Equal: return left == right;
        case Form::NotEqual: return left != right;
        case Form::Less: return left < right;
        case Form::LessOrEqual: return left <= right;
        case Form::Greater: return left > right;
        default: return left >= right;
    }
}

template <Form form, typename T>
bool ComputeIn(ORX_VARTYPE type, ORX_VARIANT& to, T left, T right) {
    T result;
    int16_t error = 0;
    if constexpr (form == Form::Remainder) {
        if (right == 0) return false;
        result = orxArithmetic::modulo(left, right);
    } else {
        error = form == Form::Sum          ? orxArithmetic::add(left, right, result)
                : form == Form::Difference ? orxArithmetic::subtract(left, right, result)
                : form == Form::Product    ? orxArithmetic::multiply(left, right, result)
                                           : orxArithmetic::divide(left, right, result);
    }
    bool isSmallestLong = std::is_same_v<T, int32_t> && result == std::numeric_limits<T>::min();
    if (error || (form == Form::Product && isSmallestLong)) return false;
    Put(to, type, result);
    return true;
}

template <Form form>
[[gnu::always_inline]] inline bool Compare(bool& holds, const ORX_VARIANT& left, const ORX_VARIANT& right) {
    auto isWhole = [](const ORX_VARIANT& value) {
        return value.type == ORX_VT_INTEGER || value.type == ORX_VT_LONG;
    };
    if (isWhole(left) && isWhole(right)) {
        holds = Holds<form>(WholeOf(left), WholeOf(right));
        return true;
    }
    bool areNumbers =
        (left.type == ORX_VT_DOUBLE || isWhole(left)) && (right.type == ORX_VT_DOUBLE || isWhole(right));
    if (!areNumbers || !std::isfinite(DoubleOf(left) - DoubleOf(right))) return false;
    holds = Holds<form>(DoubleOf(left), DoubleOf(right));
    return true;
}

template <const orxOperator& operation>
[[gnu::always_inline]] inline bool Compute(ORX_VARIANT& to, const ORX_VARIANT& left, const ORX_VARIANT& right) {
    constexpr Form form = formOf<operation>;
    constexpr bool divides = form == Form::Quotient;
    constexpr bool isOfWhole = form == Form::WholeQuotient || form == Form::Remainder;
    constexpr auto types = [](unsigned l, unsigned r) { return l * 8 + r; };
    if constexpr (form >= Form::Equal) {
        bool holds;
        if (!Compare<form>(holds, left, right)) return false;
        Put(to, ORX_VT_INTEGER, int16_t(-holds));
        return true;
    } else if constexpr (form != Form::None) {
        if ((left.type | right.type) >= 8) return false;
        switch (types(left.type, right.type)) {
            case types(ORX_VT_INTEGER, ORX_VT_INTEGER):
                if constexpr (divides)
                    return ComputeIn<form, float>(ORX_VT_SINGLE, to, left.asInteger, right.asInteger);
                else
                    return ComputeIn<form>(ORX_VT_INTEGER, to, left.asInteger, right.asInteger);
            case types(ORX_VT_INTEGER, ORX_VT_LONG):
            case types(ORX_VT_LONG, ORX_VT_INTEGER):
            case types(ORX_VT_LONG, ORX_VT_LONG):
                if constexpr (divides)
                    return ComputeIn<form, double>(ORX_VT_DOUBLE, to, WholeOf(left), WholeOf(right));
                else
                    return ComputeIn<form>(ORX_VT_LONG, to, WholeOf(left), WholeOf(right));
            case types(ORX_VT_INTEGER, ORX_VT_DOUBLE):
            case types(ORX_VT_LONG, ORX_VT_DOUBLE):
            case types(ORX_VT_DOUBLE, ORX_VT_INTEGER):
            case types(ORX_VT_DOUBLE, ORX_VT_LONG):
            case types(ORX_VT_DOUBLE, ORX_VT_DOUBLE):
                if constexpr (isOfWhole)
                    return false;
                else
                    return ComputeIn<form>(ORX_VT_DOUBLE, to, DoubleOf(left), DoubleOf(right));
            default: return false;
        }
    }
    return false;
}

}  // namespace orxQuickly
