/*
 * Converts values to text and text to numbers, amounts and dates by the instance's international
 * settings. Both directions use its decimal separator, so what one writes the other can read.
 * Failures leave as an orxError, not as a return value.
 */
#include "core/values/value_text.h"

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/memory/cells.h"
#include "core/values/currency_text.h"
#include "core/values/date_parser.h"
#include "core/values/date_text.h"
#include "core/values/number_text.h"
#include "core/values/serial_date.h"
#include "core/values/string.h"

void appendValue(TextBuffer& text, ORX_VARTYPE type, const void* value, orxInstance& instance) {
    char point = instance.international->decimalSeparator;
    switch (type) {
        case ORX_VT_INTEGER: return text.AppendNumber(readAt<int16_t>(value));
        case ORX_VT_LONG: return text.AppendNumber(readAt<int32_t>(value));
        case ORX_VT_SINGLE: return text.Append(doubleToText(readAt<float>(value), singleDigits, point));
        case ORX_VT_DOUBLE: return text.Append(doubleToText(readAt<double>(value), doubleDigits, point));
        case ORX_VT_CURRENCY: return text.Append(currencyToText(readAt<ORX_CURRENCY>(value), point));
        case ORX_VT_DATE:
            return appendDate(text, readAt<ORX_DATE>(value), generalDateFormat, ValueTextRules::Of(instance));
        // For a String, value points to the variable that holds the address, not to the
        // characters.
        case ORX_VT_STRING: return text.Append(textOf(readAddress<char>(value)));
        default: throw orxError(Message::TypeMismatch);
    }
}

// Macros read numbers as they write them. A point is understood as well, since data files have it.
static std::string_view withPoint(std::string_view text, char separator, std::string& changed) {
    std::size_t place = text.find(separator);
    // With a comma as separator, "1,5" becomes "1.5", while "1.234,5" stays as it is because it
    // has a point already. The result may refer to changed, which the caller has to keep alive as
    // long as the view.
    if (separator == '.' || place == text.npos || text.find('.') != text.npos) return text;
    changed = text;
    changed[place] = '.';
    return changed;
}

double textToNumber(std::string_view text, orxInstance& instance) {
    double value = 0;
    std::string changed;
    std::string_view number = withPoint(text, instance.international->decimalSeparator, changed);
    // The code from the conversion is passed on, whereas textToAmount turns each failure into
    // TypeMismatch.
    if (int16_t error = textToDouble(number, value)) throw orxError(error);
    return value;
}

ORX_CURRENCY textToAmount(std::string_view text, orxInstance& instance) {
    ORX_CURRENCY value = 0;
    if (shownTextToCurrency(text, *instance.international, value)) throw orxError(Message::TypeMismatch);
    return value;
}

ORX_DATE textToDate(std::string_view text, orxInstance& instance) {
    ORX_DATE date = 0;
    // Date notations come first, and only a text that is none of them is tried as a serial number.
    if (parseDate(text, ValueTextRules::Of(instance), DateOrder::Settings, date)) return date;
    if (text.empty()) throw orxError(Message::TypeMismatch);
    // The last number allowed is just below 2958466, the day after 31 December 9999.
    date = textToNumber(text, instance);
    // 20260314 is a day in another notation, not that many days.
    if (!isInCalendar(date)) throw orxError(Message::TypeMismatch);
    return date;
}
