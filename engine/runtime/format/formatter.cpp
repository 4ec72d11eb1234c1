#include "runtime/format/formatter.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <string>

#include "core/errors/error.h"
#include "core/values/character_kinds.h"
#include "core/values/currency.h"
#include "core/values/date_text.h"
#include "core/values/number_text.h"
#include "core/values/string.h"
#include "platform/letter_case.h"
#include "runtime/format/named_formats.h"
#include "runtime/format/number_format.h"
#include "runtime/format/text_format.h"
#include "runtime/numbers/str_text.h"

namespace {

// Of a number or a date.
std::optional<double> NumberIn(const ORX_VARIANT& value) {
    double number;  // the packed fields can't be handed on by reference
    switch (value.type) {
        case ORX_VT_INTEGER: number = value.asInteger; break;
        case ORX_VT_LONG: number = value.asLong; break;
        case ORX_VT_SINGLE: number = value.asSingle; break;
        case ORX_VT_DOUBLE:
        case ORX_VT_DATE: number = value.asDouble; break;
        case ORX_VT_CURRENCY: number = orxCurrencyToDouble(value.asCurrency); break;
        default: return std::nullopt;
    }
    return number;
}

}  // namespace

void orxFormatter::Format(const ORX_VARIANT& value, const ORX_VARIANT& format) {
    if (format.type == ORX_VT_NULL) throw orxError(Message::IllegalUseOfNull);
    Format(value, format.type == ORX_VT_STRING ? orxTextOf(format.asString) : std::string_view());
}

void orxFormatter::Format(const ORX_VARIANT& value, std::string_view format) {
    if (format.empty() || !std::isfinite(NumberIn(value).value_or(0))) return FormatGeneral(value);

    std::string pattern;
    switch (orxFindNamedFormat(format, rules.international, pattern)) {
        case orxNamedFormat::None: break;
        case orxNamedFormat::Pattern: format = pattern; break;
        case orxNamedFormat::General: return FormatGeneral(value);
        case orxNamedFormat::YesNo: return FormatBoolean(value, "Yes", "No");
        case orxNamedFormat::TrueFalse: return FormatBoolean(value, "True", "False");
        case orxNamedFormat::OnOff: return FormatBoolean(value, "On", "Off");
    }
    switch (KindOf(format)) {
        case Kind::Number: return FormatNumber(value, format);
        case Kind::Date: return FormatDate(value, format);
        case Kind::String: return FormatString(value, format);
        case Kind::Literal: return FormatLiteral(value, format);
    }
}

// The first character that belongs to one kind of format decides for the whole.
orxFormatter::Kind orxFormatter::KindOf(std::string_view format) {
    auto isOneOf = [](std::string_view characters, char character) {
        return characters.find(character) != std::string_view::npos;
    };
    for (std::size_t at = 0; at < format.size(); ++at) {
        char character = platform::toLower(format[at]);
        if (character == '"') {
            at = orxClosingQuote(format, at);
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

void orxFormatter::FormatGeneral(const ORX_VARIANT& value) {
    FormatString(value, "");
}

void orxFormatter::FormatNumber(const ORX_VARIANT& value, std::string_view format) {
    if (value.type != ORX_VT_STRING) {
        return orxAppendFormattedNumber(text, value, format, rules.international);
    }
    std::string_view source = orxTextOf(value.asString);
    ORX_VARIANT number{};
    number.type = ORX_VT_DOUBLE;
    if (!ReadText(source, orxDateOrder::Settings, number.asDouble)) return text.Append(source);
    orxAppendFormattedNumber(text, number, format, rules.international);
}

void orxFormatter::FormatDate(const ORX_VARIANT& value, std::string_view format) {
    double date = 0;
    if (value.type == ORX_VT_STRING) {
        std::string_view source = orxTextOf(value.asString);
        if (!ReadText(source, orxDateOrder::MonthDayYear, date)) return text.Append(source);
    } else if (std::optional<double> number = NumberIn(value)) {
        date = *number;
    } else {
        return;
    }
    orxAppendDate(text, date, format, rules);
}

void orxFormatter::FormatString(const ORX_VARIANT& value, std::string_view format) {
    if (value.type == ORX_VT_STRING) return orxAppendFormattedText(text, orxTextOf(value.asString), format);
    orxTextBuffer valueText;
    if (NumberIn(value)) orxAppendStr(valueText, value, rules);
    std::string_view characters = valueText.Text();
    if (characters.starts_with(' ')) characters.remove_prefix(1);
    orxAppendFormattedText(text, characters, format);
}

void orxFormatter::FormatBoolean(const ORX_VARIANT& value, std::string_view yes, std::string_view no) {
    std::optional<double> number;
    if (value.type != ORX_VT_DATE) number = NumberIn(value);
    double read = 0;
    if (value.type == ORX_VT_STRING && ParseNumber(orxTextOf(value.asString), read)) number = read;
    if (!number) return FormatGeneral(value);
    text.Append(*number != 0 ? yes : no);
}

void orxFormatter::FormatLiteral(const ORX_VARIANT& value, std::string_view format) {
    if (value.type == ORX_VT_EMPTY || value.type == ORX_VT_NULL) return;
    double number = NumberIn(value).value_or(0);
    if (value.type == ORX_VT_STRING) {
        std::string_view source = orxTextOf(value.asString);
        if (!ReadText(source, orxDateOrder::Settings, number)) return text.Append(source);
    }
    if (number < 0) text.Append('-');
    AppendLiteral(format);
}

void orxFormatter::AppendLiteral(std::string_view format) {
    for (std::size_t at = 0; at < format.size(); ++at) {
        if (format[at] == '"') {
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

bool orxFormatter::ReadText(std::string_view source, orxDateOrder order, double& number) const {
    return ParseNumber(source, number) || orxParseDate(source, rules, order, number);
}

bool orxFormatter::ParseNumber(std::string_view source, double& number) const {
    char decimalSeparator = rules.international.decimalSeparator;
    std::string digits;  // with a point
    std::size_t at = std::min(source.find_first_not_of(orxWhiteSpace), source.size());
    auto take = [&](std::string_view oneOf) {
        if (at == source.size() || oneOf.find(source[at]) == std::string_view::npos) return false;
        digits += source[at++];
        return true;
    };
    auto takeDigits = [&] {
        std::size_t start = at;
        while (at < source.size() && orxIsDigit(source[at])) digits += source[at++];
        return at > start;
    };

    take("+-");
    bool isNumber = takeDigits();
    if (at < source.size() && (source[at] == '.' || source[at] == decimalSeparator)) {
        digits += '.';
        ++at;
        isNumber |= takeDigits();
    }
    if (take("eE")) {
        take("+-");
        isNumber = takeDigits();
    }
    if (!isNumber) return false;
    if (at < source.size() && source[at] != ' ' && source[at] != '\t') return false;
    if (source.find_first_not_of(orxWhiteSpace, at) != std::string_view::npos) return false;

    orxReadDecimal(digits, number);
    if (std::isinf(number)) throw orxError(Message::Overflow);
    return true;
}
