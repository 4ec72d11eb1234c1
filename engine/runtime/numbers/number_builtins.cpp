/*
 * Implements the number builtins whose argument is a Variant, along with Hex, Oct, Str and Val.
 * Abs, Int and Fix switch on the type of the Variant and keep it where the result fits, while
 * strings are converted to Double first. Hex and Oct reduce the argument to 32 bits in `patternOf`
 * and leave the digits to radix_text.h. Str and Val pass their work to appendStr and valOf. Where
 * an object's default value is needed, a ScopedVariant holds it during the call.
 */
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

ORX_VARIANT absVariant(orxContext& context, const ORX_VARIANT& number) {
    // Starting from a copy keeps the type, so the cases below change only the value.
    ORX_VARIANT result = number;
    switch (number.type) {
        // Empty counts as 0, and the result is a Long.
        case ORX_VT_EMPTY: return longVariant(0);
        case ORX_VT_NULL: return number;
        case ORX_VT_INTEGER:
            // The absolute value of the lowest number needs the next larger type.
            if (number.asInteger == std::numeric_limits<int16_t>::min())
                return longVariant(-number.asInteger);
            // The minus sign promotes the operand to int, hence the cast back. The lowest value
            // has been dealt with above.
            if (number.asInteger < 0) result.asInteger = static_cast<int16_t>(-number.asInteger);
            return result;
        case ORX_VT_LONG:
            // Negating -2147483648 as an int32_t would overflow. Multiplying by -1.0 works in
            // double and gives 2147483648.
            if (number.asLong == std::numeric_limits<int32_t>::min())
                return doubleVariant(-1.0 * number.asLong);
            if (number.asLong < 0) result.asLong = -number.asLong;
            return result;
        case ORX_VT_SINGLE:
            // Infinities and NaN stay as they are, so minus infinity keeps its sign.
            if (std::isfinite(number.asSingle)) result.asSingle = std::fabs(number.asSingle);
            return result;
        case ORX_VT_DOUBLE:
        case ORX_VT_DATE:
            if (std::isfinite(number.asDouble)) result.asDouble = std::fabs(number.asDouble);
            return result;
        case ORX_VT_CURRENCY:
            if (number.asCurrency < 0) result.asCurrency = currencyNegate(number.asCurrency);
            return result;
        case ORX_VT_STRING:
        // The result is a Double whatever the string or object holds, unlike in `wholeVariant`,
        // where an object's default value keeps its own type.
        case ORX_VT_OBJECT: return doubleVariant(std::fabs(doubleArgument(context, number)));
    }
    throw orxError(Message::TypeMismatch);
}

double down(double number) {
    return std::floor(number);
}
double towardsZero(double number) {
    return std::trunc(number);
}

// Int rounds negative numbers down, and Fix towards zero. Both round dates down.
template <double round(double), ORX_CURRENCY roundCurrency(ORX_CURRENCY)>
ORX_VARIANT wholeVariant(orxContext& context, const ORX_VARIANT& number) {
    ORX_VARIANT result = number;
    switch (number.type) {
        case ORX_VT_EMPTY: return longVariant(0);
        case ORX_VT_NULL:
        case ORX_VT_INTEGER:
        case ORX_VT_LONG: return number;
        // For -2.5, `down` gives -3 and `towardsZero` gives -2; for 2.5 both give 2.
        case ORX_VT_SINGLE: result.asSingle = static_cast<float>(round(number.asSingle)); return result;
        case ORX_VT_DOUBLE: result.asDouble = round(number.asDouble); return result;
        case ORX_VT_DATE: result.asDate = std::floor(number.asDate); return result;
        case ORX_VT_CURRENCY: result.asCurrency = roundCurrency(number.asCurrency); return result;
        // The text is converted before rounding, so Int of the string "-2.5" is the Double -3.
        case ORX_VT_STRING: return doubleVariant(round(doubleArgument(context, number)));
        case ORX_VT_OBJECT: {
            ScopedVariant value(context);
            // An object without a default value leaves the switch and raises TypeMismatch.
            if (!getObjectDefaultValue(context, number, value.variant)) break;
            // The default value goes through the same rules again, so an Integer inside an object
            // stays an Integer.
            return wholeVariant<round, roundCurrency>(context, value.variant);
        }
    }
    throw orxError(Message::TypeMismatch);
}

ORX_CURRENCY fixCurrency(ORX_CURRENCY value) {
    return currencyFix(value);
}

// The bits that Hex and Oct show.
uint32_t patternOf(orxContext& context, const ORX_VARIANT& number) {
    bool isFloating = false;
    switch (number.type) {
        case ORX_VT_EMPTY: return 0;
        case ORX_VT_NULL: throw orxError(Message::IllegalUseOfNull);
        // Going through uint16_t prevents sign extension: an Integer of -1 becomes FFFF, whereas a
        // Long of -1 becomes FFFFFFFF.
        case ORX_VT_INTEGER: return static_cast<uint16_t>(number.asInteger);
        case ORX_VT_LONG: return static_cast<uint32_t>(number.asLong);
        case ORX_VT_SINGLE:
        case ORX_VT_DOUBLE:
        // Remembered for the choice of error below; the value itself is converted like the
        // remaining types.
        case ORX_VT_DATE: isFloating = true; break;
    }
    ORX_VARIANT whole{};
    ORX_ERROR error = changeVariantType(context, whole, number, ORX_VT_LONG);
    // A floating number that can't become a Long always reports Overflow. For other types only a
    // real Overflow is reported as such, and the rest, such as text that isn't a number, as
    // TypeMismatch.
    if (error)
        throw orxError(error == Message::Overflow || isFloating ? Message::Overflow : Message::TypeMismatch);
    return static_cast<uint32_t>(whole.asLong);
}

template <NumberText textOf(uint32_t)>
NumberText pattern(orxContext& context, const ORX_VARIANT& number) {
    return textOf(patternOf(context, number));
}

std::string str(orxContext& context, const ORX_VARIANT& number) {
    ScopedVariant value(context);
    // Without a default value the object itself goes to appendStr, which raises TypeMismatch for
    // it.
    bool hasValue = number.type == ORX_VT_OBJECT && getObjectDefaultValue(context, number, value.variant);
    TextBuffer text;
    appendStr(text, hasValue ? value.variant : number, ValueTextRules::Of(*context.Instance()));
    // Copied into a string of its own, because the buffer ends with this function.
    return std::string(text.Text());
}

double val(orxContext&, const ORX_DESCR& text) {
    return valOf(textOf(text));
}

const BuiltinHandlers handlers{
    builtinHandler<BuiltinId::AbsVariant, absVariant>,
    builtinHandler<BuiltinId::IntVariant, wholeVariant<down, currencyInt>>,
    builtinHandler<BuiltinId::FixVariant, wholeVariant<towardsZero, fixCurrency>>,
    builtinHandler<BuiltinId::Hex, pattern<hexText>>,
    builtinHandler<BuiltinId::HexVariant, pattern<hexText>>,
    builtinHandler<BuiltinId::Oct, pattern<octText>>,
    builtinHandler<BuiltinId::OctVariant, pattern<octText>>,
    builtinHandler<BuiltinId::Str, str>,
    builtinHandler<BuiltinId::StrVariant, str>,
    builtinHandler<BuiltinId::Val, val>,
};

}  // namespace
