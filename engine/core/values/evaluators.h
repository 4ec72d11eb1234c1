/*
 * Turns typed operations into functions of one common signature, which takes the context, the
 * address of the result and the addresses of the operands. An evaluator reads its operands from
 * memory, computes, writes the result and returns 0 or a code; those with one operand ignore the
 * last address. Templates supply the type and the operation, so one body serves many rows.
 */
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

// What the rows of the operators compute, as evaluators. Part of the table in operators.cpp.

namespace evaluators {

using namespace arithmetic;

// The value goes to a local first: after an error the result is untouched, and the result may
// share its address with an operand.
template <typename T, int16_t (*operation)(T, T, T&)>
int16_t compute(orxContext&, void* result, const void* left, const void* right) {
    T value;
    int16_t error = operation(readAt<T>(left), readAt<T>(right), value);
    if (!error) writeAt<T>(result, value);
    return error;
}

template <typename T, T (*operation)(T, T)>
int16_t apply(orxContext&, void* result, const void* left, const void* right) {
    writeAt<T>(result, operation(readAt<T>(left), readAt<T>(right)));
    return 0;
}

template <typename T, int16_t (*operation)(T, T&)>
int16_t computeOne(orxContext&, void* result, const void* operand, const void*) {
    T value;
    int16_t error = operation(readAt<T>(operand), value);
    if (!error) writeAt<T>(result, value);
    return error;
}

// Products of Variants reach the smallest Long only as a Double.
inline int16_t multiplyLongs(int32_t left, int32_t right, int32_t& result) {
    // For example, -65536 * 32768 is -2147483648, which fits in 32 bits but is answered with
    // Overflow here.
    int16_t error = multiply(left, right, result);
    return !error && result == std::numeric_limits<int32_t>::min() ? Message::Overflow : error;
}

inline std::string_view textAt(const void* value) {
    return textOf(readAddress<char>(value));
}

inline int16_t concatenate(orxContext&, void* result, const void* left, const void* right) {
    const char* start = left ? readAddress<char>(left) : nullptr;
    const char* end = right ? readAddress<char>(right) : nullptr;
    std::size_t length = OrxStringLen(start) + OrxStringLen(end);
    // Null stands for an empty result, so a null string is a lack of memory only when the length
    // isn't 0. The result is written before the errors are decided.
    ORX_BSTR string = length ? concatStrings(start, end) : nullptr;
    writeAddress(result, string);
    if (length > longestString) return Message::OutOfStringSpace;
    return length && !string ? Message::OutOfMemory : 0;
}

enum class Logic { And, Or, Implication };

// With one Null operand the result is still known when the other one settles it alone.
template <Logic logic, typename T>
int16_t combine(orxContext&, void* result, const void* left, const void* right) {
    T known;
    bool isKnown;
    if (left && right) {
        T l = readAt<T>(left), r = readAt<T>(right);
        known = logic == Logic::And ? bitAnd(l, r) : logic == Logic::Or ? bitOr(l, r) : bitImp(l, r);
        isKnown = true;
    } else if (logic == Logic::And) {
        // Only 0 settles an And: 0 And Null is 0, but 6 And Null is Null. One of the two addresses
        // must be set, because the other one is read without a check.
        known = readAt<T>(left ? left : right);
        isKnown = known == 0;
    } else {
        // Left Imp right equals (Not left) Or right, so a left operand is inverted and a right one
        // counts as it is. 0 Imp Null gives -1, while -1 Imp Null gives 0 here and so is Null.
        bool negated = logic == Logic::Implication && left;
        known = negated ? bitNot(readAt<T>(left)) : readAt<T>(left ? left : right);
        isKnown = known != 0;
    }
    // Written for a Null as well, so the caller must go by the returned code and not by the stored
    // value.
    writeAt<T>(result, known);
    return isKnown ? 0 : OperatorRow::isNull;
}

template <typename T, typename Relation>
int16_t storeComparison(orxContext&, void* result, const void* left, const void* right) {
    T l = readAt<T>(left), r = readAt<T>(right);
    checkOrdered(l, r);
    // True is -1, with all bits set, so a bitwise Not turns it into 0 and back.
    writeAt<int16_t>(result, Relation{}(l, r) ? -1 : 0);
    return 0;
}

// The order that compare returns is held against 0: a "less" relation is true when compare gives a
// negative number.
template <int (*compare)(std::string_view, std::string_view), typename Relation>
int16_t storeComparison(orxContext&, void* result, const void* left, const void* right) {
    writeAt<int16_t>(result, Relation{}(compare(textAt(left), textAt(right)), 0) ? -1 : 0);
    return 0;
}

template <typename T, auto operation>
int16_t applyOne(orxContext&, void* result, const void* operand, const void*) {
    T value = readAt<T>(operand);
    auto computed = operation(value);
    // The result has the type that the operation returns, not T, so a conversion writes exactly
    // the size of its target.
    writeAt<decltype(computed)>(result, computed);
    return 0;
}

// From a number that may be infinite or no number at all.
template <typename From, auto convert>
int16_t convertFinite(orxContext& context, void* result, const void* source, const void* none) {
    if (!std::isfinite(readAt<From>(source))) return Message::QuietNotANumber;
    return applyOne<From, convert>(context, result, source, none);
}

inline int16_t doubleToSingle(orxContext& context, void* result, const void* source, const void* none) {
    // Any code of convertFinite becomes Overflow, so an infinite Double is an Overflow here and
    // not a QuietNotANumber.
    return convertFinite<double, toSingle>(context, result, source, none) ? Message::Overflow : 0;
}

// The text becomes a number first and then the target type. The function returns 0 on its only way
// out, so a failure in either step can leave only as an exception.
template <auto convert>
int16_t readNumber(orxContext& context, void* result, const void* source, const void*) {
    auto converted = convert(textToNumber(textAt(source), *context.Instance()));
    writeAt<decltype(converted)>(result, converted);
    return 0;
}

// Unlike readNumber, this hands the text straight to a reader for the target type, with no number
// in between.
template <auto read>
int16_t readText(orxContext& context, void* result, const void* source, const void*) {
    auto value = read(textAt(source), *context.Instance());
    writeAt<decltype(value)>(result, value);
    return 0;
}

template <ORX_VARTYPE type>
int16_t writeText(orxContext& context, void* result, const void* source, const void*) {
    TextBuffer text;
    appendValue(text, type, source, *context.Instance());
    ORX_BSTR string = makeString(text.Text());
    // The address is stored even when it is null, so the result is defined after an error too.
    writeAddress(result, string);
    return string ? 0 : Message::OutOfMemory;
}

}  // namespace evaluators
