#pragma once

#include <emmintrin.h>

#include <cmath>
#include <cstdint>
#include <type_traits>

#include "core/errors/error.h"

// What the operators and conversions compute with Integer (int16_t), Long (int32_t), Single (float) and
// Double; dates are Doubles, and currency.h has the arithmetic of amounts. A result that doesn't fit raises
// Overflow, a division by zero DivisionByZero.
//
// The operations that can overflow have a second form, which stores the result and gives 0, or gives the
// error and throws nothing: Variants go on in a wider type then.

namespace arithmetic {

[[noreturn, gnu::cold, gnu::noinline]] inline void fail(int16_t error) {
    throw orxError(error);
}

inline void require(int16_t error) {
    if (error) [[unlikely]]
        fail(error);
}

// The error of a floating-point result that is infinite or no number. It is none when an operand was so
// already.
template <typename T>
[[gnu::cold, gnu::noinline]] int16_t errorOfSpecial(T result, T left, T right, bool isDivision) {
    if (std::isnan(left) || std::isnan(right)) return 0;
    if (std::isnan(result)) return Message::Overflow;
    if (std::isinf(left) || std::isinf(right)) return 0;
    return isDivision && right == 0 ? Message::DivisionByZero : Message::Overflow;
}

template <typename T>
[[gnu::always_inline]] inline int16_t add(T left, T right, T& result) {
    if constexpr (std::is_floating_point_v<T>) {
        result = left + right;
        return std::isfinite(result) ? 0 : errorOfSpecial(result, left, right, false);
    } else {
        return __builtin_add_overflow(left, right, &result) ? Message::Overflow : 0;
    }
}

template <typename T>
[[gnu::always_inline]] inline int16_t subtract(T left, T right, T& result) {
    if constexpr (std::is_floating_point_v<T>) {
        result = left - right;
        return std::isfinite(result) ? 0 : errorOfSpecial(result, left, right, false);
    } else {
        return __builtin_sub_overflow(left, right, &result) ? Message::Overflow : 0;
    }
}

template <typename T>
[[gnu::always_inline]] inline int16_t multiply(T left, T right, T& result) {
    if constexpr (std::is_floating_point_v<T>) {
        result = left * right;
        return std::isfinite(result) ? 0 : errorOfSpecial(result, left, right, false);
    } else {
        return __builtin_mul_overflow(left, right, &result) ? Message::Overflow : 0;
    }
}

// Whole numbers are divided towards zero.
template <typename T>
[[gnu::always_inline]] inline int16_t divide(T left, T right, T& result) {
    if constexpr (std::is_floating_point_v<T>) {
        result = left / right;
        return std::isfinite(result) ? 0 : errorOfSpecial(result, left, right, true);
    } else {
        if (right == 0) return Message::DivisionByZero;
        // The processor faults on the smallest number divided by -1.
        if (right == -1) return subtract(T{0}, left, result);
        result = T(left / right);
        return 0;
    }
}

template <typename T>
int16_t negate(T value, T& result) {
    if constexpr (std::is_floating_point_v<T>) {
        result = -value;
        return 0;
    } else {
        return subtract(T{0}, value, result);
    }
}

template <typename T>
T add(T left, T right) {
    T result;
    require(add(left, right, result));
    return result;
}
template <typename T>
T subtract(T left, T right) {
    T result;
    require(subtract(left, right, result));
    return result;
}
template <typename T>
T multiply(T left, T right) {
    T result;
    require(multiply(left, right, result));
    return result;
}
template <typename T>
T divide(T left, T right) {
    T result;
    require(divide(left, right, result));
    return result;
}
template <typename T>
T negate(T value) {
    T result;
    require(negate(value, result));
    return result;
}

// The remainder has the sign of the dividend.
template <typename T>
int16_t modulo(T left, T right, T& result) {
    if (right == 0) return Message::DivisionByZero;
    result = right == -1 ? T{0} : T(left % right);
    return 0;
}
template <typename T>
T modulo(T left, T right) {
    T result;
    require(modulo(left, right, result));
    return result;
}

// 0 to the power of 0 is 1. What has no real result raises IllegalFunctionCall.
double power(double base, double exponent);

template <typename T>
T bitAnd(T left, T right) {
    return T(left & right);
}
template <typename T>
T bitOr(T left, T right) {
    return T(left | right);
}
template <typename T>
T bitXor(T left, T right) {
    return T(left ^ right);
}
template <typename T>
T bitEqv(T left, T right) {
    return T(~(left ^ right));
}
template <typename T>
T bitImp(T left, T right) {
    return T(~left | right);
}
template <typename T>
T bitNot(T value) {
    return T(~value);
}

// Comparisons refuse infinities and what is no number.
template <typename T>
void checkOrdered(T left, T right) {
    if constexpr (std::is_floating_point_v<T>) {
        if (!std::isfinite(left) || !std::isfinite(right)) fail(Message::Overflow);
    }
}
template <typename T>
bool less(T left, T right) {
    checkOrdered(left, right);
    return left < right;
}
template <typename T>
bool lessOrEqual(T left, T right) {
    checkOrdered(left, right);
    return left <= right;
}
template <typename T>
bool equal(T left, T right) {
    checkOrdered(left, right);
    return left == right;
}
template <typename T>
bool greater(T left, T right) {
    return less(right, left);
}
template <typename T>
bool greaterOrEqual(T left, T right) {
    return lessOrEqual(right, left);
}
template <typename T>
bool notEqual(T left, T right) {
    return !equal(left, right);
}

// The nearest whole number, of two equally near ones the even one.
template <typename To>
To roundTo(double value) {
    int64_t whole = _mm_cvtsd_si64(_mm_set_sd(value));  // the smallest number when the value has no room
    if (whole != To(whole)) fail(Message::Overflow);
    return To(whole);
}

// The nearest Single. Infinities and what is no number stay what they are.
inline float toSingle(double value) {
    float result = float(value);
    if (std::isinf(result) && !std::isinf(value)) fail(Message::Overflow);
    return result;
}

inline int16_t toInteger(int32_t value) {
    if (value != int16_t(value)) fail(Message::Overflow);
    return int16_t(value);
}

template <typename To, typename From>
To widen(From value) {
    return To(value);
}

}  // namespace arithmetic
