#pragma once

#include <bit>
#include <cmath>
#include <limits>

#include "core/codes/types.h"
#include "core/memory/cells.h"
#include "core/values/arithmetic.h"
#include "core/values/operators.h"
#include "core/values/variant.h"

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

// Not a table of addresses: with its sanitizers GCC compares these at run time only.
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

inline bool AreWhole(const ORX_VARIANT& left, const ORX_VARIANT& right) {
    static_assert(ORX_VT_LONG == (ORX_VT_INTEGER ^ 1));
    return ((left.type ^ ORX_VT_INTEGER) | (right.type ^ ORX_VT_INTEGER)) <= 1;
}
inline bool IsNumber(const ORX_VARIANT& value) {
    return value.type == ORX_VT_DOUBLE || AreWhole(value, value);
}
inline int32_t WholeOf(const ORX_VARIANT& number) {
    return number.type == ORX_VT_INTEGER ? number.asInteger : number.asLong;
}
inline double DoubleOf(const ORX_VARIANT& number) {
    return number.type == ORX_VT_DOUBLE ? number.asDouble : WholeOf(number);
}

// Type and value apart: whoever reads one of them right afterwards gets it soonest.
inline void PutBits(ORX_VARIANT& to, ORX_VARTYPE type, uint64_t value) {
    orxWrite<uint64_t>(&to, type);
    orxWrite<uint64_t>(orxValueOf(to), value);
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
[[gnu::always_inline]] inline bool ComputeIn(ORX_VARTYPE type, ORX_VARIANT& to, T left, T right) {
    T result = form == Form::Sum          ? left + right
               : form == Form::Difference ? left - right
               : form == Form::Product    ? left * right
                                          : left / right;
    if (!std::isfinite(result)) return false;
    Put(to, type, result);
    return true;
}

template <Form form>
[[gnu::always_inline]] inline bool ComputeWhole(ORX_VARIANT& to, const ORX_VARIANT& left,
                                                const ORX_VARIANT& right) {
    int32_t l = WholeOf(left), r = WholeOf(right), result;
    if constexpr (form == Form::Remainder || form == Form::WholeQuotient) {
        if (r == 0 || r == -1) return false;
        result = form == Form::Remainder ? l % r : l / r;
    } else {
        bool overflows = form == Form::Sum          ? __builtin_add_overflow(l, r, &result)
                         : form == Form::Difference ? __builtin_sub_overflow(l, r, &result)
                                                    : __builtin_mul_overflow(l, r, &result);
        if (overflows || (form == Form::Product && result == std::numeric_limits<int32_t>::min()))
            return false;
    }
    if ((left.type | right.type) != ORX_VT_INTEGER) {
        Put(to, ORX_VT_LONG, result);
        return true;
    }
    if (result != int16_t(result)) return false;
    Put(to, ORX_VT_INTEGER, int16_t(result));
    return true;
}

template <Form form>
[[gnu::always_inline]] inline bool Compare(bool& holds, const ORX_VARIANT& left, const ORX_VARIANT& right) {
    if (AreWhole(left, right)) {
        holds = Holds<form>(WholeOf(left), WholeOf(right));
        return true;
    }
    if (!IsNumber(left) || !IsNumber(right) || !std::isfinite(DoubleOf(left) - DoubleOf(right))) return false;
    holds = Holds<form>(DoubleOf(left), DoubleOf(right));
    return true;
}

template <const orxOperator& operation>
[[gnu::always_inline]] inline bool Compute(ORX_VARIANT& to, const ORX_VARIANT& left,
                                           const ORX_VARIANT& right) {
    constexpr Form form = formOf<operation>;
    if constexpr (form == Form::None) {
        return false;
    } else if constexpr (form >= Form::Equal) {
        bool holds;
        if (!Compare<form>(holds, left, right)) return false;
        Put(to, ORX_VT_INTEGER, int16_t(-holds));
        return true;
    } else if constexpr (form == Form::WholeQuotient || form == Form::Remainder) {
        return AreWhole(left, right) && ComputeWhole<form>(to, left, right);
    } else {
        if (left.type == ORX_VT_DOUBLE && right.type == ORX_VT_DOUBLE)
            return ComputeIn<form>(ORX_VT_DOUBLE, to, left.asDouble, right.asDouble);
        if (AreWhole(left, right)) {
            if constexpr (form != Form::Quotient) return ComputeWhole<form>(to, left, right);
            if ((left.type | right.type) == ORX_VT_INTEGER)
                return ComputeIn<form, float>(ORX_VT_SINGLE, to, left.asInteger, right.asInteger);
        }
        return IsNumber(left) && IsNumber(right) &&
               ComputeIn<form>(ORX_VT_DOUBLE, to, DoubleOf(left), DoubleOf(right));
    }
}

}  // namespace orxQuickly
