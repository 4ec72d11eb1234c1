#include "core/values/value_text.h"

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/memory/cells.h"
#include "core/values/currency_text.h"
#include "core/values/date_parser.h"
#include "core/values/date_text.h"
#include "core/values/number_text.h"
#include "core/values/string.h"

void orxAppendValue(orxTextBuffer& text, ORX_VARTYPE type, const void* value, orxInstance& instance) {
    char point = instance.international->decimalSeparator;
    switch (type) {
        case ORX_VT_INTEGER: return text.AppendNumber(orxRead<int16_t>(value));
        case ORX_VT_LONG: return text.AppendNumber(orxRead<int32_t>(value));
        case ORX_VT_SINGLE:
            return text.Append(orxDoubleToText(orxRead<float>(value), orxSingleDigits, point));
        case ORX_VT_DOUBLE:
            return text.Append(orxDoubleToText(orxRead<double>(value), orxDoubleDigits, point));
        case ORX_VT_CURRENCY: return text.Append(orxCurrencyToText(orxRead<ORX_CURRENCY>(value), point));
        case ORX_VT_DATE:
            return orxAppendDate(text, orxRead<ORX_DATE>(value), orxGeneralDateFormat,
                                 orxTextRules::Of(instance));
        case ORX_VT_STRING: return text.Append(orxTextOf(orxReadAddress<char>(value)));
        default: throw orxError(Message::TypeMismatch);
    }
}

// Macros read numbers as they write them. A point is understood as well, since data files have it.
static std::string_view withPoint(std::string_view text, char separator, std::string& changed) {
    std::size_t place = text.find(separator);
    if (separator == '.' || place == text.npos || text.find('.') != text.npos) return text;
    changed = text;
    changed[place] = '.';
    return changed;
}

double orxTextToNumber(std::string_view text, orxInstance& instance) {
    double value = 0;
    std::string changed;
    std::string_view number = withPoint(text, instance.international->decimalSeparator, changed);
    if (int16_t error = orxTextToDouble(number, value)) throw orxError(error);
    return value;
}

ORX_CURRENCY orxTextToAmount(std::string_view text, orxInstance& instance) {
    ORX_CURRENCY value = 0;
    const orxInternational& settings = *instance.international;
    std::string changed;
    if (orxTextToCurrency(withPoint(text, settings.decimalSeparator, changed), settings, value))
        throw orxError(Message::TypeMismatch);
    return value;
}

ORX_DATE orxTextToDate(std::string_view text, orxInstance& instance) {
    ORX_DATE date = 0;
    if (orxParseDate(text, orxTextRules::Of(instance), orxDateOrder::Settings, date)) return date;
    if (text.empty()) throw orxError(Message::TypeMismatch);
    return orxTextToNumber(text, instance);
}
