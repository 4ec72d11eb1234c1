/*
 * Works out at compile time in which type an operator computes. Each rule maps a pair of operand
 * types to one type, and the types template runs a rule over all pairs to fill a table, in which
 * Variant and Null operands override the rule. The rules compare type codes by size, so they
 * depend on the numeric order of the codes.
 */
#pragma once

#include <algorithm>

#include "core/values/operators.h"

// In which type the operators compute, by the types of their operands. Part of the table in operators.cpp.

namespace operatorTypes {

// A range check: the codes from Integer to Date must stay contiguous.
constexpr bool isNumber(ORX_VARTYPE type) {
    return type >= ORX_VT_INTEGER && type <= ORX_VT_DATE;
}
constexpr bool areBoth(ORX_VARTYPE left, ORX_VARTYPE right, ORX_VARTYPE one, ORX_VARTYPE other) {
    return (left == one && right == other) || (left == other && right == one);
}

// The larger code wins, with Integer as the least. Long with Single goes to Double, because a
// float has 24 significant bits and would turn 16777217 into 16777216. Codes above Date, such as
// String, give Double too.
constexpr ORX_VARTYPE wider(ORX_VARTYPE left, ORX_VARTYPE right) {
    ORX_VARTYPE wider = std::max(left, right);
    if (wider < ORX_VT_INTEGER) return ORX_VT_INTEGER;
    return wider > ORX_VT_DATE || areBoth(left, right, ORX_VT_LONG, ORX_VT_SINGLE) ? ORX_VT_DOUBLE : wider;
}

constexpr ORX_VARTYPE additionType(ORX_VARTYPE left, ORX_VARTYPE right) {
    // The inequality keeps Empty + Empty out, which goes on to wider and gives Integer.
    bool joins = (left == ORX_VT_STRING || left == ORX_VT_EMPTY) &&
                 (right == ORX_VT_STRING || right == ORX_VT_EMPTY) && left != right;
    return joins || (left == ORX_VT_STRING && right == ORX_VT_STRING) ? ORX_VT_STRING : wider(left, right);
}

// A String beside a number or Empty counts as a Double before the comparison of codes. So String -
// Currency computes in Currency, while String + Currency gives Double.
constexpr ORX_VARTYPE subtractionType(ORX_VARTYPE left, ORX_VARTYPE right) {
    auto isPlain = [](ORX_VARTYPE type) { return type == ORX_VT_EMPTY || isNumber(type); };
    if (left == ORX_VT_STRING && isPlain(right)) left = ORX_VT_DOUBLE;
    if (right == ORX_VT_STRING && isPlain(left)) right = ORX_VT_DOUBLE;
    return wider(left, right);
}

constexpr ORX_VARTYPE multiplicationType(ORX_VARTYPE left, ORX_VARTYPE right) {
    for (ORX_VARTYPE factor : {ORX_VT_INTEGER, ORX_VT_LONG, ORX_VT_CURRENCY}) {
        if (areBoth(left, right, ORX_VT_CURRENCY, factor)) return ORX_VT_CURRENCY;
    }
    for (ORX_VARTYPE factor : {ORX_VT_SINGLE, ORX_VT_DOUBLE, ORX_VT_DATE}) {
        if (areBoth(left, right, ORX_VT_CURRENCY, factor)) return ORX_VT_DOUBLE;
    }
    for (ORX_VARTYPE factor : {ORX_VT_INTEGER, ORX_VT_LONG, ORX_VT_SINGLE, ORX_VT_DOUBLE}) {
        if (areBoth(left, right, ORX_VT_DATE, factor)) return ORX_VT_DOUBLE;
    }
    // Pairs not listed above end here: Date * Date stays Date, and String * Currency becomes
    // Currency.
    return subtractionType(left, right);
}

constexpr ORX_VARTYPE divisionType(ORX_VARTYPE left, ORX_VARTYPE right) {
    auto isShort = [](ORX_VARTYPE type) {
        return type == ORX_VT_EMPTY || type == ORX_VT_INTEGER || type == ORX_VT_SINGLE;
    };
    return isShort(left) && isShort(right) ? ORX_VT_SINGLE : ORX_VT_DOUBLE;
}

constexpr ORX_VARTYPE wholeType(ORX_VARTYPE left, ORX_VARTYPE right) {
    auto isShort = [](ORX_VARTYPE type) { return type == ORX_VT_EMPTY || type == ORX_VT_INTEGER; };
    return isShort(left) && isShort(right) ? ORX_VT_INTEGER : ORX_VT_LONG;
}

constexpr ORX_VARTYPE doubleType(ORX_VARTYPE, ORX_VARTYPE) {
    return ORX_VT_DOUBLE;
}
constexpr ORX_VARTYPE stringType(ORX_VARTYPE, ORX_VARTYPE) {
    return ORX_VT_STRING;
}

// Single with Double compares in Single, unlike in wider. A Double 0.1 then equals a Single 0.1,
// which it wouldn't after widening.
constexpr ORX_VARTYPE comparisonType(ORX_VARTYPE left, ORX_VARTYPE right) {
    ORX_VARTYPE wider = std::max(left, right);
    if (wider < ORX_VT_INTEGER) return ORX_VT_INTEGER;
    return areBoth(left, right, ORX_VT_SINGLE, ORX_VT_DOUBLE) ? ORX_VT_SINGLE : wider;
}

constexpr ORX_VARTYPE negationType(ORX_VARTYPE operand, ORX_VARTYPE) {
    if (operand == ORX_VT_EMPTY) return ORX_VT_INTEGER;
    return isNumber(operand) ? operand : ORX_VT_DOUBLE;
}

constexpr ORX_VARTYPE conversionType(ORX_VARTYPE operand, ORX_VARTYPE) {
    return operand == ORX_VT_EMPTY ? ORX_VT_INTEGER : operand;
}

enum class NullRule { Either, Both };  // which operands have to be Null for a Null result

using TypeRule = ORX_VARTYPE (*)(ORX_VARTYPE left, ORX_VARTYPE right);

template <TypeRule rule, NullRule nullRule = NullRule::Either>
constexpr Operator::Types types = [] {
    Operator::Types table{};
    for (uint8_t left = 0; left < Operator::typeCount; ++left) {
        for (uint8_t right = 0; right < Operator::typeCount; ++right) {
            ORX_VARTYPE l = ORX_VARTYPE(left), r = ORX_VARTYPE(right);
            int nulls = (l == ORX_VT_NULL) + (r == ORX_VT_NULL);
            ORX_VARTYPE type = rule(l, r);
            // Variant is tested before Null, so Variant with Null stays Variant. With
            // NullRule::Both a single Null keeps the type of the rule.
            if (l == ORX_VT_VARIANT || r == ORX_VT_VARIANT) {
                type = ORX_VT_VARIANT;
            } else if (nulls == 2 || (nulls == 1 && nullRule == NullRule::Either)) {
                type = ORX_VT_NULL;
            }
            table[left][right] = uint8_t(type);
        }
    }
    return table;
}();

constexpr ORX_VARTYPE notType(ORX_VARTYPE operand, ORX_VARTYPE) {
    if (operand == ORX_VT_EMPTY || operand == ORX_VT_INTEGER) return ORX_VT_INTEGER;
    return isNumber(operand) ? ORX_VT_LONG : ORX_VT_DOUBLE;
}

// NOT is not defined for Null either, so it can't go by the rule above.
constexpr Operator::Types notTypes = [] {
    Operator::Types table = types<notType>;
    // A lone operand is looked up with Empty on the right. Double has no row in NOT, which marks
    // it as not defined.
    table[ORX_VT_NULL][ORX_VT_EMPTY] = uint8_t(ORX_VT_DOUBLE);
    return table;
}();

}  // namespace operatorTypes
