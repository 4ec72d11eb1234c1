#pragma once

#include <cmath>
#include <limits>

#include "core/instance/context.h"
#include "core/memory/cells.h"
#include "core/values/arithmetic.h"
#include "core/values/currency.h"
#include "core/values/operators.h"
#include "core/values/string.h"
#include "core/values/value_text.h"

// What the rows of the operators compute, as orxEvaluators. Part of the table in operators.cpp.

namespace orxEvaluators {

using namespace orxArithmetic;

template <typename T, int16_t (*operation)(T, T, T&)>
int16_t Compute(orxContext&, void* result, const void* left, const void* right) {
    T value;
    int16_t error = operation(orxRead<T>(left), orxRead<T>(right), value);
    if (!error) orxWrite<T>(result, value);
    return error;
}

template <typename T, T (*operation)(T, T)>
int16_t Apply(orxContext&, void* result, const void* left, const void* right) {
    orxWrite<T>(result, operation(orxRead<T>(left), orxRead<T>(right)));
    return 0;
}

template <typename T, int16_t (*operation)(T, T&)>
int16_t ComputeOne(orxContext&, void* result, const void* operand, const void*) {
    T value;
    int16_t error = operation(orxRead<T>(operand), value);
    if (!error) orxWrite<T>(result, value);
    return error;
}

// Products of Variants reach the smallest Long only as a Double.
inline int16_t MultiplyLongs(int32_t left, int32_t right, int32_t& result) {
    int16_t error = multiply(left, right, result);
    return !error && result == std::numeric_limits<int32_t>::min() ? Message::Overflow : error;
}

inline std::string_view TextAt(const void* value) {
    return orxTextOf(orxReadAddress<char>(value));
}

inline int16_t Concatenate(orxContext&, void* result, const void* left, const void* right) {
    const char* start = left ? orxReadAddress<char>(left) : nullptr;
    const char* end = right ? orxReadAddress<char>(right) : nullptr;
    std::size_t length = OrxStringLen(start) + OrxStringLen(end);
    ORX_BSTR string = length ? ConcatStrings(start, end) : nullptr;
    orxWriteAddress(result, string);
    if (length > orxLongestString) return Message::OutOfStringSpace;
    return length && !string ? Message::OutOfMemory : 0;
}

enum class Logic { And, Or, Implication };

// With one Null operand the result is still known when the other one settles it alone.
template <Logic logic, typename T>
int16_t Combine(orxContext&, void* result, const void* left, const void* right) {
    T known;
    bool isKnown;
    if (left && right) {
        T l = orxRead<T>(left), r = orxRead<T>(right);
        known = logic == Logic::And ? bitAnd(l, r) : logic == Logic::Or ? bitOr(l, r) : bitImp(l, r);
        isKnown = true;
    } else if (logic == Logic::And) {
        known = orxRead<T>(left ? left : right);
        isKnown = known == 0;
    } else {
        bool negated = logic == Logic::Implication && left;
        known = negated ? bitNot(orxRead<T>(left)) : orxRead<T>(left ? left : right);
        isKnown = known != 0;
    }
    orxWrite<T>(result, known);
    return isKnown ? 0 : orxOperatorRow::isNull;
}

template <typename T, typename Relation>
int16_t Compare(orxContext&, void* result, const void* left, const void* right) {
    T l = orxRead<T>(left), r = orxRead<T>(right);
    checkOrdered(l, r);
    orxWrite<int16_t>(result, Relation{}(l, r) ? -1 : 0);
    return 0;
}

template <int (*compare)(std::string_view, std::string_view), typename Relation>
int16_t Compare(orxContext&, void* result, const void* left, const void* right) {
    orxWrite<int16_t>(result, Relation{}(compare(TextAt(left), TextAt(right)), 0) ? -1 : 0);
    return 0;
}

template <typename T, auto operation>
int16_t ApplyOne(orxContext&, void* result, const void* operand, const void*) {
    T value = orxRead<T>(operand);
    auto computed = operation(value);
    orxWrite<decltype(computed)>(result, computed);
    return 0;
}

// From a number that may be infinite or no number at all.
template <typename From, auto convert>
int16_t ConvertFinite(orxContext& context, void* result, const void* source, const void* none) {
    if (!std::isfinite(orxRead<From>(source))) return Message::QuietNotANumber;
    return ApplyOne<From, convert>(context, result, source, none);
}

inline int16_t DoubleToSingle(orxContext& context, void* result, const void* source, const void* none) {
    return ConvertFinite<double, toSingle>(context, result, source, none) ? Message::Overflow : 0;
}

template <auto convert>
int16_t ReadNumber(orxContext& context, void* result, const void* source, const void*) {
    auto converted = convert(orxTextToNumber(TextAt(source), *context.Instance()));
    orxWrite<decltype(converted)>(result, converted);
    return 0;
}

template <auto read>
int16_t ReadText(orxContext& context, void* result, const void* source, const void*) {
    auto value = read(TextAt(source), *context.Instance());
    orxWrite<decltype(value)>(result, value);
    return 0;
}

template <ORX_VARTYPE type>
int16_t WriteText(orxContext& context, void* result, const void* source, const void*) {
    orxTextBuffer text;
    orxAppendValue(text, type, source, *context.Instance());
    ORX_BSTR string = orxMakeString(text.Text());
    orxWriteAddress(result, string);
    return string ? 0 : Message::OutOfMemory;
}

}  // namespace orxEvaluators
