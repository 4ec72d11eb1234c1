/*
 * Computes and compares Variants that hold Integers, Longs or Doubles without a call of the
 * general operators. An Operator is mapped to a Form at compile time, and compute or compare
 * chooses its branch by that Form and by the type tags of both operands. Arithmetic reports
 * success only after it has written the result, so a caller that gets false can run the general
 * operator on the same operands. The target is written after the operands have been read, and may
 * therefore be one of them.
 */
#pragma once

#include <bit>
#include <cmath>
#include <limits>

#include "core/codes/types.h"
#include "core/memory/cells.h"
#include "core/values/arithmetic.h"
#include "core/values/operators.h"
#include "core/values/variant.h"

// Fast operators for Variants with Integers, Longs and Doubles. They return false and change nothing if the
// result is an error or needs a larger type. Then the general operators are used.

namespace quickly {

// The order matters: compute treats every Form from Equal on as a comparison, so an arithmetic
// Form must stand before Equal.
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

// Not a table of function addresses, as GCC can't compare these at compile time with its sanitizers.
template <const Operator& operation>
inline constexpr Form formOf = Form::None;
template <>
inline constexpr Form formOf<operators::plus> = Form::Sum;
template <>
inline constexpr Form formOf<operators::subtraction> = Form::Difference;
template <>
inline constexpr Form formOf<operators::multiplication> = Form::Product;
template <>
inline constexpr Form formOf<operators::division> = Form::Quotient;
template <>
inline constexpr Form formOf<operators::integerDivision> = Form::WholeQuotient;
template <>
inline constexpr Form formOf<operators::modulo> = Form::Remainder;
template <>
inline constexpr Form formOf<operators::equal> = Form::Equal;
// The text variants share the Forms of the plain comparisons, as only numbers are compared here. A
// String operand makes compare return false.
template <>
inline constexpr Form formOf<operators::equalText> = Form::Equal;
template <>
inline constexpr Form formOf<operators::notEqual> = Form::NotEqual;
template <>
inline constexpr Form formOf<operators::notEqualText> = Form::NotEqual;
template <>
inline constexpr Form formOf<operators::less> = Form::Less;
template <>
inline constexpr Form formOf<operators::lessText> = Form::Less;
template <>
inline constexpr Form formOf<operators::lessOrEqual> = Form::LessOrEqual;
template <>
inline constexpr Form formOf<operators::lessOrEqualText> = Form::LessOrEqual;
template <>
inline constexpr Form formOf<operators::greater> = Form::Greater;
template <>
inline constexpr Form formOf<operators::greaterText> = Form::Greater;
template <>
inline constexpr Form formOf<operators::greaterOrEqual> = Form::GreaterOrEqual;
template <>
inline constexpr Form formOf<operators::greaterOrEqualText> = Form::GreaterOrEqual;

// The XOR turns Integer into 0 and Long into 1, and other types into something larger. The OR of
// both is therefore at most 1 only if both operands are whole, which takes one branch instead of
// four.
inline bool areWhole(const ORX_VARIANT& left, const ORX_VARIANT& right) {
    static_assert(ORX_VT_LONG == (ORX_VT_INTEGER ^ 1));
    return ((left.type ^ ORX_VT_INTEGER) | (right.type ^ ORX_VT_INTEGER)) <= 1;
}
inline bool isNumber(const ORX_VARIANT& value) {
    return value.type == ORX_VT_DOUBLE || areWhole(value, value);
}
// Needs an Integer or a Long. Any other type would be read as if it were a Long.
inline int32_t wholeOf(const ORX_VARIANT& number) {
    return number.type == ORX_VT_INTEGER ? number.asInteger : number.asLong;
}
// Needs a value for which isNumber holds. A Long fits into a Double without loss.
inline double doubleOf(const ORX_VARIANT& number) {
    return number.type == ORX_VT_DOUBLE ? number.asDouble : wholeOf(number);
}

// Type and value are written separately, as a following read of one of them is faster then.
inline void putBits(ORX_VARIANT& to, ORX_VARTYPE type, uint64_t value) {
    // The type is widened to eight bytes, which clears the bytes beside it. The former value is
    // overwritten and not released, so the target must not own a String or an object.
    writeAt<uint64_t>(&to, type);
    writeAt<uint64_t>(valueOf(to), value);
}
inline void put(ORX_VARIANT& to, ORX_VARTYPE type, double value) {
    putBits(to, type, std::bit_cast<uint64_t>(value));
}
inline void put(ORX_VARIANT& to, ORX_VARTYPE type, float value) {
    putBits(to, type, std::bit_cast<uint32_t>(value));
}
// The cast to unsigned keeps the sign out of the upper half: -1 is stored as 0x00000000FFFFFFFF.
inline void put(ORX_VARIANT& to, ORX_VARTYPE type, int32_t value) {
    putBits(to, type, uint32_t(value));
}
inline void put(ORX_VARIANT& to, ORX_VARTYPE type, int16_t value) {
    putBits(to, type, uint16_t(value));
}

// Only for the Forms from Equal on. The default branch stands for GreaterOrEqual and would also
// answer for an arithmetic Form.
template <Form form, typename T>
bool comparisonHolds(T left, T right) {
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
[[gnu::always_inline]] inline bool computeIn(ORX_VARTYPE type, ORX_VARIANT& to, T left, T right) {
    T result = form == Form::Sum          ? left + right
               : form == Form::Difference ? left - right
               : form == Form::Product    ? left * right
                                          : left / right;
    // Catches overflow and division by zero after the fact: 1E308 * 10 and 1 / 0 give infinity, 0
    // / 0 gives NaN. The target is still untouched then.
    if (!std::isfinite(result)) return false;
    put(to, type, result);
    return true;
}

template <Form form>
[[gnu::always_inline]] inline bool computeWhole(ORX_VARIANT& to, const ORX_VARIANT& left,
                                                const ORX_VARIANT& right) {
    int32_t l = wholeOf(left), r = wholeOf(right), result;
    if constexpr (form == Form::Remainder || form == Form::WholeQuotient) {
        // Division by zero and the lowest Long divided by -1 have no int32_t result and would trap
        // on common processors. Every divisor of -1 is left to the general operator, which saves a
        // look at the dividend.
        if (r == 0 || r == -1) return false;
        result = form == Form::Remainder ? l % r : l / r;
    } else {
        bool overflows = form == Form::Sum          ? __builtin_add_overflow(l, r, &result)
                         : form == Form::Difference ? __builtin_sub_overflow(l, r, &result)
                                                    : __builtin_mul_overflow(l, r, &result);
        // A product of exactly -2147483648, as of -65536 * 32768, is also left to the general
        // operator, though it doesn't overflow. Sums and differences may have this value.
        if (overflows || (form == Form::Product && result == std::numeric_limits<int32_t>::min()))
            return false;
    }
    // One Long among the operands is enough to make the result a Long.
    if ((left.type | right.type) != ORX_VT_INTEGER) {
        put(to, ORX_VT_LONG, result);
        return true;
    }
    // Two Integers must give an Integer: 32767 + 1 is 32768, which becomes -32768 in the cast and
    // so differs.
    if (result != int16_t(result)) return false;
    put(to, ORX_VT_INTEGER, int16_t(result));
    return true;
}

template <Form form>
[[gnu::always_inline]] inline bool compare(bool& holds, const ORX_VARIANT& left, const ORX_VARIANT& right) {
    if (areWhole(left, right)) {
        holds = comparisonHolds<form>(wholeOf(left), wholeOf(right));
        return true;
    }
    // The difference isn't finite if an operand is infinite or NaN, nor if two finite values are
    // too far apart, as 1E308 and -1E308. The caller's variable stays unset in these cases.
    if (!isNumber(left) || !isNumber(right) || !std::isfinite(doubleOf(left) - doubleOf(right))) return false;
    holds = comparisonHolds<form>(doubleOf(left), doubleOf(right));
    return true;
}

template <const Operator& operation>
[[gnu::always_inline]] inline bool compute(ORX_VARIANT& to, const ORX_VARIANT& left,
                                           const ORX_VARIANT& right) {
    constexpr Form form = formOf<operation>;
    if constexpr (form == Form::None) {
        return false;
    } else if constexpr (form >= Form::Equal) {
        bool holds;
        if (!compare<form>(holds, left, right)) return false;
        // True is -1, with all bits set, and False is 0.
        put(to, ORX_VT_INTEGER, int16_t(-holds));
        return true;
    } else if constexpr (form == Form::WholeQuotient || form == Form::Remainder) {
        return areWhole(left, right) && computeWhole<form>(to, left, right);
    } else {
        if (left.type == ORX_VT_DOUBLE && right.type == ORX_VT_DOUBLE)
            return computeIn<form>(ORX_VT_DOUBLE, to, left.asDouble, right.asDouble);
        if (areWhole(left, right)) {
            // A quotient goes on from here: two Integers give a Single, so 1 / 4 is 0.25 as a
            // Single, while a Long among them leads to the Double below.
            if constexpr (form != Form::Quotient) return computeWhole<form>(to, left, right);
            if ((left.type | right.type) == ORX_VT_INTEGER)
                return computeIn<form, float>(ORX_VT_SINGLE, to, left.asInteger, right.asInteger);
        }
        return isNumber(left) && isNumber(right) &&
               computeIn<form>(ORX_VT_DOUBLE, to, doubleOf(left), doubleOf(right));
    }
}

}  // namespace quickly
