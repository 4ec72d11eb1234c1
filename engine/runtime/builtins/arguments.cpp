#include "runtime/builtins/arguments.h"

#include "core/errors/error.h"
#include "core/values/string.h"
#include "core/values/variant.h"

namespace {

// Numbers own nothing, so the target needs no clearing.
ORX_VARIANT NumberArgument(orxContext& context, const ORX_VARIANT& argument, ORX_VARTYPE type) {
    ORX_VARIANT number;
    orxCoerceArgument(context, number, argument, type);
    return number;
}

ORX_VARIANT EmptyOf(ORX_VARTYPE type) {
    ORX_VARIANT variant{};
    variant.type = type;
    return variant;
}

}  // namespace

void orxCoerceArgument(orxContext& context, ORX_VARIANT& target, const ORX_VARIANT& argument,
                       ORX_VARTYPE type) {
    target = {};
    if (orxIsMissing(argument)) {
        target = EmptyOf(type);
    } else if (ChangeVariantType(context, target, argument, type)) {
        throw orxError(Message::TypeMismatch);
    }
}

int16_t orxIntegerArgument(orxContext& context, const ORX_VARIANT& argument) {
    return NumberArgument(context, argument, ORX_VT_INTEGER).asInteger;
}
int32_t orxLongArgument(orxContext& context, const ORX_VARIANT& argument) {
    return NumberArgument(context, argument, ORX_VT_LONG).asLong;
}
float orxSingleArgument(orxContext& context, const ORX_VARIANT& argument) {
    return NumberArgument(context, argument, ORX_VT_SINGLE).asSingle;
}
double orxDoubleArgument(orxContext& context, const ORX_VARIANT& argument) {
    return NumberArgument(context, argument, ORX_VT_DOUBLE).asDouble;
}

ORX_VARIANT orxNullVariant() {
    return EmptyOf(ORX_VT_NULL);
}
ORX_VARIANT orxIntegerVariant(int16_t value) {
    ORX_VARIANT variant = EmptyOf(ORX_VT_INTEGER);
    variant.asInteger = value;
    return variant;
}
ORX_VARIANT orxLongVariant(int32_t value) {
    ORX_VARIANT variant = EmptyOf(ORX_VT_LONG);
    variant.asLong = value;
    return variant;
}
ORX_VARIANT orxSingleVariant(float value) {
    ORX_VARIANT variant = EmptyOf(ORX_VT_SINGLE);
    variant.asSingle = value;
    return variant;
}
ORX_VARIANT orxDoubleVariant(double value) {
    ORX_VARIANT variant = EmptyOf(ORX_VT_DOUBLE);
    variant.asDouble = value;
    return variant;
}
ORX_VARIANT orxCurrencyVariant(ORX_CURRENCY value) {
    ORX_VARIANT variant = EmptyOf(ORX_VT_CURRENCY);
    variant.asCurrency = value;
    return variant;
}
ORX_VARIANT orxDateVariant(ORX_DATE value) {
    ORX_VARIANT variant = EmptyOf(ORX_VT_DATE);
    variant.asDate = value;
    return variant;
}
ORX_VARIANT orxStringVariant(std::string_view text) {
    ORX_VARIANT variant = EmptyOf(ORX_VT_STRING);
    variant.asString = orxMakeString(text);
    if (!variant.asString && !text.empty()) throw orxError(Message::OutOfMemory);
    return variant;
}
