/*
 * Turns one field of text into a Variant by trying types in a fixed order. inputToVariant settles
 * the empty field and the null mark, then `read` picks a reader from the first or last character.
 * A reader answers with an empty Value when the text doesn't fit its type. That isn't an error:
 * the field then becomes a string with its marks still in place.
 */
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

Value readNumber(std::string_view text) {
    double number = 0;
    // textToDouble and textToCurrency return something other than 0 on failure, so a true
    // condition means that the text was refused.
    if (text.empty() || textToDouble(text, number)) return {};
    return doubleVariant(number);
}

Value readSingle(std::string_view text) {
    Value number = readNumber(text);
    // The range is checked before the cast, since converting a double that a float can't hold is
    // undefined.
    if (!number || std::fabs(number->asDouble) > std::numeric_limits<float>::max()) return {};
    return singleVariant(static_cast<float>(number->asDouble));
}

Value readCurrency(std::string_view text, const ValueTextRules& rules) {
    ORX_CURRENCY amount = 0;
    if (text.empty() || textToCurrency(text, rules.international, amount)) return {};
    return currencyVariant(amount);
}

// A whole number that the type holds.
template <typename Whole>
Value readWhole(std::string_view text) {
    Value number = readNumber(text);
    // Text with a fraction is refused, not rounded: 2.5 differs from its truncated value 2.
    if (!number || number->asDouble != std::trunc(number->asDouble)) return {};
    // Both limits must be checked before the cast. For int16_t, 40000 exceeds 32767 and gives no
    // value, which lets readUnmarked go on to int32_t.
    if (number->asDouble < std::numeric_limits<Whole>::min()) return {};
    if (number->asDouble > std::numeric_limits<Whole>::max()) return {};
    auto whole = static_cast<Whole>(number->asDouble);
    if constexpr (sizeof(Whole) == sizeof(int16_t))
        return integerVariant(whole);
    else
        return longVariant(whole);
}

Value readDate(std::string_view field, const ValueTextRules& rules) {
    ORX_DATE date;
    // A lone "#" is both first and last character; without this check size() - 2 would wrap
    // around.
    if (field.size() < 2) return {};
    std::string_view inside = field.substr(1, field.size() - 2);
    if (!parseDate(inside, rules, DateOrder::YearMonthDay, date)) return {};
    return dateVariant(date);
}

// Tries the narrowest type first: "12" becomes an Integer, "70000" a Long and "3000000000" a
// Double. With a point, up to four decimals are tried as Currency, so "1.25" is Currency and
// "1.23456" a Double.
Value readUnmarked(std::string_view field, const ValueTextRules& rules) {
    constexpr std::size_t currencyDecimals = 4;
    std::size_t point = field.find('.');
    Value value;
    if (point == std::string_view::npos) {
        value = readWhole<int16_t>(field);
        if (!value) value = readWhole<int32_t>(field);
    } else if (field.size() - point - 1 <= currencyDecimals) {
        value = readCurrency(field, rules);
    }
    return value ? value : readNumber(field);
}

// The field must not be empty, because its first and last characters are read unchecked.
Value read(std::string_view field, const ValueTextRules& rules) {
    std::string_view number = field.substr(0, field.size() - 1);
    // Tested before the type characters, since a date also ends with "#". Only a field such as
    // "12#", which doesn't begin with one, is a Double.
    if (field[0] == '#') return readDate(field, rules);
    switch (field.back()) {
        case '!': return readSingle(number);
        case '#': return readNumber(number);
        // A marked field gets no second try with a wider type: "70000%" doesn't fit an Integer, so
        // it ends as the string "70000%".
        case '%': return isIntegerText(number) ? readWhole<int16_t>(number) : Value();
        case '&': return isIntegerText(number) ? readWhole<int32_t>(number) : Value();
        case '@': return isNumberText(number) ? readCurrency(number, rules) : Value();
        default: return readUnmarked(field, rules);
    }
}

}  // namespace

ORX_VARIANT inputToVariant(std::string_view field, const ValueTextRules& rules) {
    if (field.empty()) return {};
    // Has to come before `read`, which would take the leading "#" for the start of a date.
    if (field == "#NULL#") return nullVariant();
    Value value = read(field, rules);
    return value ? *value : stringVariant(field);
}
