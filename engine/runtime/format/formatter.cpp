/*
 * Formats one value by one format and collects the result in a text buffer. A named format is
 * first replaced by its pattern or handled at once; then the first telling character of the
 * pattern decides whether the value is written as a number, a date, a string or as fixed text.
 * Values that are text are read as a number or a date where the format needs one, and go out
 * unchanged where they can't be read so. The general text, used without a format, takes the same
 * way as string formats.
 */
#include "runtime/format/formatter.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <string>

#include "core/errors/error.h"
#include "core/values/currency.h"
#include "core/values/date_text.h"
#include "core/values/number_text.h"
#include "core/values/string.h"
#include "platform/character_kinds.h"
#include "platform/letter_case.h"
#include "runtime/format/named_formats.h"
#include "runtime/format/number_format.h"
#include "runtime/format/text_format.h"
#include "runtime/numbers/str_text.h"

namespace {

// Of a number or a date.
std::optional<double> numberIn(const ORX_VARIANT& value) {
    double number;  // a copy, as packed fields have no references
    switch (value.type) {
        case ORX_VT_INTEGER: number = value.asInteger; break;
        case ORX_VT_LONG: number = value.asLong; break;
        case ORX_VT_SINGLE: number = value.asSingle; break;
        case ORX_VT_DOUBLE:
        case ORX_VT_DATE: number = value.asDouble; break;
        case ORX_VT_CURRENCY: number = currencyToDouble(value.asCurrency); break;
        default: return std::nullopt;
    }
    return number;
}

}  // namespace

void Formatter::Format(const ORX_VARIANT& value, const ORX_VARIANT& format) {
    if (format.type == ORX_VT_NULL) throw orxError(Message::IllegalUseOfNull);
    // A format of another type counts as an empty one, which leads to the general text below.
    Format(value, format.type == ORX_VT_STRING ? textOf(format.asString) : std::string_view());
}

void Formatter::Format(const ORX_VARIANT& value, std::string_view format) {
    // Values that are no numbers count as 0 here, so this sorts out just infinity and NaN, which
    // have no digits to place.
    if (format.empty() || !std::isfinite(numberIn(value).value_or(0))) return FormatGeneral(value);

    // Must outlive the switch, as format becomes a view of it and is read until the end.
    std::string pattern;
    switch (findNamedFormat(format, rules.international, pattern)) {
        case NamedFormat::None: break;
        case NamedFormat::Pattern: format = pattern; break;
        case NamedFormat::General: return FormatGeneral(value);
        case NamedFormat::YesNo: return FormatBoolean(value, "Yes", "No");
        case NamedFormat::TrueFalse: return FormatBoolean(value, "True", "False");
        case NamedFormat::OnOff: return FormatBoolean(value, "On", "Off");
    }
    // The pattern of a named format is sorted like one that the caller wrote: "Fixed" has become
    // "0.00" by now and goes to FormatNumber.
    switch (KindOf(format)) {
        case Kind::Number: return FormatNumber(value, format);
        case Kind::Date: return FormatDate(value, format);
        case Kind::String: return FormatString(value, format);
        case Kind::Literal: return FormatLiteral(value, format);
    }
}

// The kind of the first character that belongs to one kind alone.
Formatter::Kind Formatter::KindOf(std::string_view format) {
    auto isOneOf = [](std::string_view characters, char character) {
        return characters.find(character) != std::string_view::npos;
    };
    // Quoted and escaped characters say nothing about the kind: in "\d0" the d is skipped and the
    // 0 makes it a number format. Characters that fit several kinds, such as ":" or "-", are
    // passed over until a clearer one comes.
    for (std::size_t at = 0; at < format.size(); ++at) {
        char character = platform::toLower(format[at]);
        if (character == '"') {
            at = closingQuote(format, at);
        } else if (character == '*' || character == '\\') {
            ++at;
        } else if (isOneOf("!&<>@", character)) {
            return Kind::String;
        } else if (isOneOf("#%,.0", character)) {
            return Kind::Number;
        } else if (isOneOf("cdhmnqstwy", character) || platform::equalNoCase(format.substr(at, 2), "am") ||
                   platform::equalNoCase(format.substr(at, 3), "a/p")) {
            return Kind::Date;
        }
    }
    return Kind::Literal;
}

void Formatter::FormatGeneral(const ORX_VARIANT& value) {
    // A format without places lets the whole value through, in its own letter case.
    FormatString(value, "");
}

void Formatter::FormatNumber(const ORX_VARIANT& value, std::string_view format) {
    if (value.type != ORX_VT_STRING) {
        return appendFormattedNumber(text, value, format, rules.international);
    }
    std::string_view source = textOf(value.asString);
    ORX_VARIANT number{};
    number.type = ORX_VT_DOUBLE;
    // With "0.00", the text "12.5" becomes "12.50", while "abc" stays as it is.
    if (!ReadText(source, DateOrder::Settings, number.asDouble)) return text.Append(source);
    appendFormattedNumber(text, number, format, rules.international);
}

void Formatter::FormatDate(const ORX_VARIANT& value, std::string_view format) {
    double date = 0;
    if (value.type == ORX_VT_STRING) {
        std::string_view source = textOf(value.asString);
        // A date in the text is read in this fixed order, while FormatNumber and FormatLiteral
        // pass that of the settings.
        if (!ReadText(source, DateOrder::MonthDayYear, date)) return text.Append(source);
    } else if (std::optional<double> number = numberIn(value)) {
        date = *number;
    } else {
        // Neither text, number nor date, such as Null or Empty: nothing is written.
        return;
    }
    appendDate(text, date, format, rules);
}

void Formatter::FormatString(const ORX_VARIANT& value, std::string_view format) {
    if (value.type == ORX_VT_STRING) return appendFormattedText(text, textOf(value.asString), format);
    TextBuffer valueText;
    // Without a number the text stays empty, and appendFormattedText then uses the second section
    // of the format, if there is one.
    if (numberIn(value)) appendStr(valueText, value, rules);
    std::string_view characters = valueText.Text();
    // Str puts a space where a minus would stand. It would take up one of the places of the
    // format.
    if (characters.starts_with(' ')) characters.remove_prefix(1);
    appendFormattedText(text, characters, format);
}

void Formatter::FormatBoolean(const ORX_VARIANT& value, std::string_view yes, std::string_view no) {
    std::optional<double> number;
    // A date is not judged as true or false; it gets its general text, like text that is no
    // number.
    if (value.type != ORX_VT_DATE) number = numberIn(value);
    double read = 0;
    if (value.type == ORX_VT_STRING && ParseNumber(textOf(value.asString), read)) number = read;
    if (!number) return FormatGeneral(value);
    text.Append(*number != 0 ? yes : no);
}

void Formatter::FormatLiteral(const ORX_VARIANT& value, std::string_view format) {
    if (value.type == ORX_VT_EMPTY || value.type == ORX_VT_NULL) return;
    double number = numberIn(value).value_or(0);
    if (value.type == ORX_VT_STRING) {
        std::string_view source = textOf(value.asString);
        if (!ReadText(source, DateOrder::Settings, number)) return text.Append(source);
    }
    // The format has no place for digits, so the sign is all that shows of the value: -5 with "x"
    // gives "-x".
    if (number < 0) text.Append('-');
    AppendLiteral(format);
}

void Formatter::AppendLiteral(std::string_view format) {
    for (std::size_t at = 0; at < format.size(); ++at) {
        if (format[at] == '"') {
            // The quotes themselves are dropped. The limit keeps the index within the format if no
            // second quote is found.
            std::size_t closing = std::min(format.find('"', at + 1), format.size());
            text.Append(format.substr(at + 1, closing - at - 1));
            at = closing;
        } else if (format[at] != '\\') {
            text.Append(format[at]);
        } else if (++at < format.size()) {
            text.Append(format[at]);
        }
    }
}

bool Formatter::ReadText(std::string_view source, DateOrder order, double& number) const {
    // A text that could be both is a number, as that is tried first. ParseNumber leaves the
    // variable alone when it fails.
    return ParseNumber(source, number) || parseDate(source, rules, order, number);
}

bool Formatter::ParseNumber(std::string_view source, double& number) const {
    char decimalSeparator = rules.international.decimalSeparator;
    std::string digits;  // with a point
    // For blank text the search finds nothing, and the position becomes the end, so that no digits
    // are taken and the text is refused.
    std::size_t at = std::min(source.find_first_not_of(platform::whiteSpace), source.size());
    auto take = [&](std::string_view oneOf) {
        if (at == source.size() || oneOf.find(source[at]) == std::string_view::npos) return false;
        digits += source[at++];
        return true;
    };
    auto takeDigits = [&] {
        std::size_t start = at;
        while (at < source.size() && platform::isDigit(source[at])) digits += source[at++];
        return at > start;
    };

    take("+-");
    bool isNumber = takeDigits();
    if (at < source.size() && (source[at] == '.' || source[at] == decimalSeparator)) {
        // A point replaces the character of the settings, as readDecimal gets the digits in one
        // notation: with a decimal comma, "1,5" is collected as "1.5".
        digits += '.';
        ++at;
        // Digits on one side of the point are enough: ".5" and "5." are numbers, "." is not.
        isNumber |= takeDigits();
    }
    if (take("eE")) {
        take("+-");
        // An exponent needs digits of its own, whatever came before it: "1e" is refused.
        isNumber = takeDigits();
    }
    if (!isNumber) return false;
    // The number must be followed by a space, a tab or the end, and after that by nothing but
    // white space. "12 3" and "12a" are refused.
    if (at < source.size() && source[at] != ' ' && source[at] != '\t') return false;
    if (source.find_first_not_of(platform::whiteSpace, at) != std::string_view::npos) return false;

    readDecimal(digits, number);
    // A text such as "1e999" has the form of a number but exceeds a Double, so it raises an error
    // instead of passing as plain text.
    if (std::isinf(number)) throw orxError(Message::Overflow);
    return true;
}
