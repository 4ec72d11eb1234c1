#include "runtime/numbers/input_field.h"

#include <cmath>
#include <limits>
#include <optional>

#include "core/values/currency_text.h"
#include "core/values/date_parser.h"
#include "core/values/number_text.h"
#include "runtime/builtins/arguments.h"

namespace {

using Value = std::optional<ORX_VARIANT>;

Value ReadNumber(std::string_view text) {
    double number = 0;
    if (text.empty() || orxTextToDouble(text, number)) return {};
    return orxDoubleVariant(number);
}

Value ReadSingle(std::string_view text) {
    Value number = ReadNumber(text);
    if (!number || std::fabs(number->asDouble) > std::numeric_limits<float>::max()) return {};
    return orxSingleVariant(static_cast<float>(number->asDouble));
}

Value ReadCurrency(std::string_view text, const orxTextRules& rules) {
    ORX_CURRENCY amount = 0;
    if (text.empty() || orxTextToCurrency(text, rules.international, amount)) return {};
    return orxCurrencyVariant(amount);
}

// A whole number that the type holds.
template <typename Whole>
Value ReadWhole(std::string_view text) {
    Value number = ReadNumber(text);
    if (!number || number->asDouble != std::trunc(number->asDouble)) return {};
    if (number->asDouble < std::numeric_limits<Whole>::min()) return {};
    if (number->asDouble > std::numeric_limits<Whole>::max()) return {};
    auto whole = static_cast<Whole>(number->asDouble);
    if constexpr (sizeof(Whole) == sizeof(int16_t))
        return orxIntegerVariant(whole);
    else
        return orxLongVariant(whole);
}

Value ReadDate(std::string_view field, const orxTextRules& rules) {
    ORX_DATE date;
    if (field.size() < 2) return {};
    std::string_view inside = field.substr(1, field.size() - 2);
    if (!orxParseDate(inside, rules, orxDateOrder::YearMonthDay, date)) return {};
    return orxDateVariant(date);
}

Value ReadUnmarked(std::string_view field, const orxTextRules& rules) {
    constexpr std::size_t currencyDecimals = 4;
    std::size_t point = field.find('.');
    Value value;
    if (point == std::string_view::npos) {
        value = ReadWhole<int16_t>(field);
        if (!value) value = ReadWhole<int32_t>(field);
    } else if (field.size() - point - 1 <= currencyDecimals) {
        value = ReadCurrency(field, rules);
    }
    return value ? value : ReadNumber(field);
}

Value Read(std::string_view field, const orxTextRules& rules) {
    std::string_view number = field.substr(0, field.size() - 1);
    if (field[0] == '#') return ReadDate(field, rules);
    switch (field.back()) {
        case '!': return ReadSingle(number);
        case '#': return ReadNumber(number);
        case '%': return orxIsIntegerText(number) ? ReadWhole<int16_t>(number) : Value();
        case '&': return orxIsIntegerText(number) ? ReadWhole<int32_t>(number) : Value();
        case '@': return orxIsNumberText(number) ? ReadCurrency(number, rules) : Value();
        default: return ReadUnmarked(field, rules);
    }
}

}  // namespace

ORX_VARIANT orxInputToVariant(std::string_view field, const orxTextRules& rules) {
    if (field.empty()) return {};
    if (field == "#NULL#") return orxNullVariant();
    Value value = Read(field, rules);
    return value ? *value : orxStringVariant(field);
}
