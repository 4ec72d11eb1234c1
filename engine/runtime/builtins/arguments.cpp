/*
 * Converts Variants for built-in routines in both directions. The functions for numbers all go
 * through numberArgument to coerceArgument, which turns a missing argument into an empty value and
 * a failed conversion into an error with a description. The others start from emptyOf, which sets
 * the type, and fill in the one field that belongs to it.
 */
#include "runtime/builtins/arguments.h"

#include "core/errors/error.h"
#include "core/instance/context.h"
#include "core/values/string.h"
#include "core/values/value_description.h"
#include "core/values/variant.h"

namespace {

// Nothing has to be cleared afterwards, as the types asked for here are plain numbers.
ORX_VARIANT numberArgument(orxContext& context, const ORX_VARIANT& argument, ORX_VARTYPE type) {
    ORX_VARIANT number;
    coerceArgument(context, number, argument, type);
    return number;
}

ORX_VARIANT emptyOf(ORX_VARTYPE type) {
    ORX_VARIANT variant{};
    variant.type = type;
    return variant;
}

}  // namespace

void coerceArgument(orxContext& context, ORX_VARIANT& target, const ORX_VARIANT& argument, ORX_VARTYPE type) {
    // The target may not be the argument itself, whose value would be lost before it is read. What
    // the target held is overwritten.
    target = {};
    if (isOmitted(argument)) {
        target = emptyOf(type);
    } else if (ORX_ERROR error = changeVariantType(context, target, argument, type)) {
        // Later lines win, so an overflow is reported as too large even if a date was wanted. The
        // error raised is TypeMismatch in each case, also for an overflow.
        const char* fault = " is no number";
        if (type == ORX_VT_STRING) fault = " is no text";
        if (type == ORX_VT_DATE) fault = " is no date";
        if (error == Message::Overflow) fault = " is too large";
        throw errorBecause(Message::TypeMismatch, describeValue(argument, *context.Instance()) + fault);
    }
}

int16_t integerArgument(orxContext& context, const ORX_VARIANT& argument) {
    return numberArgument(context, argument, ORX_VT_INTEGER).asInteger;
}
int32_t longArgument(orxContext& context, const ORX_VARIANT& argument) {
    return numberArgument(context, argument, ORX_VT_LONG).asLong;
}
float singleArgument(orxContext& context, const ORX_VARIANT& argument) {
    return numberArgument(context, argument, ORX_VT_SINGLE).asSingle;
}
double doubleArgument(orxContext& context, const ORX_VARIANT& argument) {
    return numberArgument(context, argument, ORX_VT_DOUBLE).asDouble;
}

ORX_VARIANT nullVariant() {
    return emptyOf(ORX_VT_NULL);
}
ORX_VARIANT integerVariant(int16_t value) {
    ORX_VARIANT variant = emptyOf(ORX_VT_INTEGER);
    variant.asInteger = value;
    return variant;
}
ORX_VARIANT longVariant(int32_t value) {
    ORX_VARIANT variant = emptyOf(ORX_VT_LONG);
    variant.asLong = value;
    return variant;
}
ORX_VARIANT singleVariant(float value) {
    ORX_VARIANT variant = emptyOf(ORX_VT_SINGLE);
    variant.asSingle = value;
    return variant;
}
ORX_VARIANT doubleVariant(double value) {
    ORX_VARIANT variant = emptyOf(ORX_VT_DOUBLE);
    variant.asDouble = value;
    return variant;
}
ORX_VARIANT currencyVariant(ORX_CURRENCY value) {
    ORX_VARIANT variant = emptyOf(ORX_VT_CURRENCY);
    variant.asCurrency = value;
    return variant;
}
ORX_VARIANT dateVariant(ORX_DATE value) {
    ORX_VARIANT variant = emptyOf(ORX_VT_DATE);
    variant.asDate = value;
    return variant;
}
ORX_VARIANT stringVariant(std::string_view text) {
    ORX_VARIANT variant = emptyOf(ORX_VT_STRING);
    variant.asString = requiredString(text);
    return variant;
}
