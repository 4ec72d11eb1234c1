#include <cmath>
#include <limits>

#include "core/errors/error.h"
#include "core/instance/context.h"
#include "core/values/currency.h"
#include "core/values/descriptor.h"
#include "core/values/object_reference.h"
#include "core/values/variant.h"
#include "runtime/builtins/adapter.h"
#include "runtime/builtins/arguments.h"
#include "runtime/numbers/radix_text.h"
#include "runtime/numbers/str_text.h"

namespace {

ORX_VARIANT AbsVariant(orxContext& context, const ORX_VARIANT& number) {
    ORX_VARIANT result = number;
    switch (number.type) {
        case ORX_VT_EMPTY: return orxLongVariant(0);
        case ORX_VT_NULL: return number;
        case ORX_VT_INTEGER:
            // The smallest ones have no counterpart in their own type.
            if (number.asInteger == std::numeric_limits<int16_t>::min())
                return orxLongVariant(-number.asInteger);
            if (number.asInteger < 0) result.asInteger = static_cast<int16_t>(-number.asInteger);
            return result;
        case ORX_VT_LONG:
            if (number.asLong == std::numeric_limits<int32_t>::min())
                return orxDoubleVariant(-1.0 * number.asLong);
            if (number.asLong < 0) result.asLong = -number.asLong;
            return result;
        case ORX_VT_SINGLE:
            if (std::isfinite(number.asSingle)) result.asSingle = std::fabs(number.asSingle);
            return result;
        case ORX_VT_DOUBLE:
        case ORX_VT_DATE:
            if (std::isfinite(number.asDouble)) result.asDouble = std::fabs(number.asDouble);
            return result;
        case ORX_VT_CURRENCY:
            if (number.asCurrency < 0) result.asCurrency = orxCurrencyNegate(number.asCurrency);
            return result;
        case ORX_VT_STRING:
        case ORX_VT_OBJECT: return orxDoubleVariant(std::fabs(orxDoubleArgument(context, number)));
    }
    throw orxError(Message::TypeMismatch);
}

double Down(double number) {
    return std::floor(number);
}
double TowardsZero(double number) {
    return std::trunc(number);
}

// Int and Fix differ only in how they round what is below zero; both round dates down.
template <double round(double), ORX_CURRENCY roundCurrency(ORX_CURRENCY)>
ORX_VARIANT WholeVariant(orxContext& context, const ORX_VARIANT& number) {
    ORX_VARIANT result = number;
    switch (number.type) {
        case ORX_VT_EMPTY: return orxLongVariant(0);
        case ORX_VT_NULL:
        case ORX_VT_INTEGER:
        case ORX_VT_LONG: return number;
        case ORX_VT_SINGLE: result.asSingle = static_cast<float>(round(number.asSingle)); return result;
        case ORX_VT_DOUBLE: result.asDouble = round(number.asDouble); return result;
        case ORX_VT_DATE: result.asDate = std::floor(number.asDate); return result;
        case ORX_VT_CURRENCY: result.asCurrency = roundCurrency(number.asCurrency); return result;
        case ORX_VT_STRING: return orxDoubleVariant(round(orxDoubleArgument(context, number)));
        case ORX_VT_OBJECT: {
            orxScopedVariant value(context);
            if (!GetObjectDefaultValue(context, number, value.variant)) break;
            return WholeVariant<round, roundCurrency>(context, value.variant);
        }
    }
    throw orxError(Message::TypeMismatch);
}

ORX_CURRENCY FixCurrency(ORX_CURRENCY value) {
    return orxCurrencyFix(value);
}

// The bits that Hex and Oct show.
uint32_t PatternOf(orxContext& context, const ORX_VARIANT& number) {
    bool isFloating = false;
    switch (number.type) {
        case ORX_VT_EMPTY: return 0;
        case ORX_VT_NULL: throw orxError(Message::IllegalUseOfNull);
        case ORX_VT_INTEGER: return static_cast<uint16_t>(number.asInteger);
        case ORX_VT_LONG: return static_cast<uint32_t>(number.asLong);
        case ORX_VT_SINGLE:
        case ORX_VT_DOUBLE:
        case ORX_VT_DATE: isFloating = true; break;
    }
    ORX_VARIANT whole{};
    ORX_ERROR error = ChangeVariantType(context, whole, number, ORX_VT_LONG);
    if (error)
        throw orxError(error == Message::Overflow || isFloating ? Message::Overflow : Message::TypeMismatch);
    return static_cast<uint32_t>(whole.asLong);
}

template <orxNumberText textOf(uint32_t)>
ORX_DESCR Pattern(orxContext& context, const ORX_VARIANT& number) {
    return NewStringDescr(context, textOf(PatternOf(context, number)));
}
template <orxNumberText textOf(uint32_t)>
ORX_VARIANT PatternVariant(orxContext& context, const ORX_VARIANT& number) {
    return orxStringVariant(textOf(PatternOf(context, number)));
}

void AppendStr(orxTextBuffer& text, orxContext& context, const ORX_VARIANT& number) {
    orxScopedVariant value(context);
    bool hasValue = number.type == ORX_VT_OBJECT && GetObjectDefaultValue(context, number, value.variant);
    orxAppendStr(text, hasValue ? value.variant : number, orxTextRules::Of(*context.Instance()));
}

ORX_DESCR Str(orxContext& context, const ORX_VARIANT& number) {
    orxTextBuffer text;
    AppendStr(text, context, number);
    return NewStringDescr(context, text.Text());
}
ORX_VARIANT StrVariant(orxContext& context, const ORX_VARIANT& number) {
    orxTextBuffer text;
    AppendStr(text, context, number);
    return orxStringVariant(text.Text());
}

double Val(orxContext&, const ORX_DESCR& text) {
    return orxVal(orxTextOf(text));
}

const orxBuiltinHandlers handlers{
    orxHandler<orxBuiltinId::AbsVariant, AbsVariant>,
    orxHandler<orxBuiltinId::IntVariant, WholeVariant<Down, orxCurrencyInt>>,
    orxHandler<orxBuiltinId::FixVariant, WholeVariant<TowardsZero, FixCurrency>>,
    orxHandler<orxBuiltinId::Hex, Pattern<orxHexText>>,
    orxHandler<orxBuiltinId::HexVariant, PatternVariant<orxHexText>>,
    orxHandler<orxBuiltinId::Oct, Pattern<orxOctText>>,
    orxHandler<orxBuiltinId::OctVariant, PatternVariant<orxOctText>>,
    orxHandler<orxBuiltinId::Str, Str>,
    orxHandler<orxBuiltinId::StrVariant, StrVariant>,
    orxHandler<orxBuiltinId::Val, Val>,
};

}  // namespace
