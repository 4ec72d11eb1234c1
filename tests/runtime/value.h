/*
 * Lets tests write Variants as plain C++ values and read them back as text. Value takes the
 * Variant type from the C++ type of its argument, and lends out its Variant by reference while it
 * keeps the string. The function describe works the other way: it frees the string of the Variant
 * it is given, so it is meant for results and not for a Value.
 */
#pragma once

#include <string>

#include "core/codes/types.h"
#include "core/orx.h"
#include "core/values/string.h"
#include "runtime/numbers/str_text.h"

// A Variant that a test writes down as the value it holds. It owns its text.
class Value {
public:
    Value() = default;  // Empty
    // An int becomes a 16-bit Integer, so 70000 would turn into 4464. Larger numbers need a long,
    // as in 70000L.
    Value(int number) : Value(ORX_VT_INTEGER) { variant.asInteger = static_cast<int16_t>(number); }
    Value(long number) : Value(ORX_VT_LONG) { variant.asLong = static_cast<int32_t>(number); }
    Value(float number) : Value(ORX_VT_SINGLE) { variant.asSingle = number; }
    Value(double number) : Value(ORX_VT_DOUBLE) { variant.asDouble = number; }
    Value(const char* text) : Value(ORX_VT_STRING) { variant.asString = makeString(text); }
    // A copy would free the same string twice. The functions below can still return a Value,
    // because it is built in place.
    Value(const Value&) = delete;
    Value& operator=(const Value&) = delete;
    ~Value() {
        if (variant.type == ORX_VT_STRING) OrxFreeString(variant.asString);
    }

    static Value Null() { return Value(ORX_VT_NULL); }
    static Value Missing() {  // an optional argument that was left out
        return Value(ORX_VT_ERROR, static_cast<int32_t>(parameterNotFound));
    }
    static Value Date(ORX_DATE date) { return Value(ORX_VT_DATE, date); }
    static Value Currency(ORX_CURRENCY tenThousandths) { return Value(tenThousandths, ORX_VT_CURRENCY); }

    operator const ORX_VARIANT&() const { return variant; }

private:
    explicit Value(ORX_VARTYPE type) { variant.type = type; }
    Value(ORX_VARTYPE type, int32_t code) : Value(type) { variant.asLong = code; }
    Value(ORX_VARTYPE type, ORX_DATE date) : Value(type) { variant.asDate = date; }
    Value(ORX_CURRENCY amount, ORX_VARTYPE type) : Value(type) { variant.asCurrency = amount; }

    ORX_VARIANT variant{};
};

// Type and value, such as "Long 7". The Variant is cleared.
inline std::string describe(ORX_VARIANT variant, const ValueTextRules& rules) {
    // The type is the index, so the order must follow the ORX_VT numbers. A type above 8 has no
    // name here and must not be passed.
    constexpr const char* names[] = {"Empty",  "Null",     "Integer", "Long",  "Single",
                                     "Double", "Currency", "Date",    "String"};
    std::string description = names[variant.type];
    if (variant.type <= ORX_VT_NULL) return description;
    TextBuffer text;
    appendStr(text, variant, rules);
    // Numbers that are not negative already bring a blank for their sign. A string with a blank in
    // front therefore gets no second one.
    if (!text.Text().starts_with(' ')) description += ' ';
    description += text.Text();
    if (variant.type == ORX_VT_STRING) OrxFreeString(variant.asString);
    return description;
}
