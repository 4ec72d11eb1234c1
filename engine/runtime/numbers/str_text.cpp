/*
 * Builds the text of Str by appending to the caller's buffer, with one case for each type of
 * Variant. Whole numbers and Singles need helpers for the leading blank and the exponent, while
 * the other types rely on the shared text functions. The decimal character comes from the caller's
 * rules.
 */
#include "runtime/numbers/str_text.h"

#include <string_view>

#include "core/errors/error.h"
#include "core/values/currency_text.h"
#include "core/values/date_text.h"
#include "core/values/number_text.h"
#include "core/values/string.h"

namespace {

void appendWhole(TextBuffer& text, std::int32_t value) {
    // The blank stands where a minus sign would be: 5 gives " 5" and -5 gives "-5".
    if (value >= 0) text.Append(' ');
    text.AppendNumber(value);
}

// The exponent of a Single has two digits at least.
void appendSingle(TextBuffer& text, float value, char decimalCharacter) {
    NumberText number = signedNumberText(value, singleDigits, decimalCharacter);
    std::string_view characters = number;
    // Position after the "E", where the exponent's sign stands. Without an "E", npos + 1 wraps to
    // 0, which the next line takes as no exponent.
    std::size_t sign = characters.find('E') + 1;
    bool isShort = sign != 0 && characters.size() == sign + 2;
    // For " 1E+9", `sign` is 3 and the size 5, so " 1E+" is copied, then a 0 and the last digit: "
    // 1E+09".
    text.Append(characters.substr(0, isShort ? sign + 1 : characters.size()));
    if (!isShort) return;
    text.Append('0');
    text.Append(characters.back());
}

}  // namespace

void appendStr(TextBuffer& text, const ORX_VARIANT& value, const ValueTextRules& rules) {
    char decimalCharacter = rules.international.decimalSeparator;
    switch (value.type) {
        case ORX_VT_EMPTY: appendWhole(text, 0); return;
        case ORX_VT_NULL: throw orxError(Message::IllegalUseOfNull);
        case ORX_VT_INTEGER: appendWhole(text, value.asInteger); return;
        case ORX_VT_LONG: appendWhole(text, value.asLong); return;
        case ORX_VT_SINGLE: appendSingle(text, value.asSingle, decimalCharacter); return;
        case ORX_VT_DOUBLE:
            text.Append(signedNumberText(value.asDouble, doubleDigits, decimalCharacter));
            return;
        case ORX_VT_CURRENCY: text.Append(currencyToText(value.asCurrency, decimalCharacter)); return;
        case ORX_VT_DATE: appendDate(text, value.asDate, generalDateFormat, rules); return;
        // Strings are appended as they stand, without a leading blank.
        case ORX_VT_STRING: text.Append(textOf(value.asString)); return;
    }
    throw orxError(Message::TypeMismatch);
}
