/*
 * Reads one number at the start of a text and gives its length, type and value, or an error.
 * readNumberLiteral sends "&" to readRadix and the rest to readDecimalLiteral. Both choose the
 * type by the suffix or, without one, by the size of the number. An illegal number keeps its
 * length, so that the caller can step over it, while length 0 says that no number stands here.
 */
#include "compiler/source/number_literal.h"

#include <algorithm>
#include <bit>
#include <cfloat>
#include <charconv>
#include <cmath>

#include "core/errors/message_names.h"
#include "core/values/currency_text.h"
#include "core/values/number_text.h"
#include "platform/character_kinds.h"
#include "platform/letter_case.h"

namespace {

using Literal = NumberLiteral;

Literal ofInteger(size_t length, int16_t value, bool isLegal = true) {
    Literal literal{length, isLegal ? int16_t{0} : Message::IllegalNumber, ORX_DATATYPE_INTEGER};
    literal.value.type = ORX_VT_INTEGER;
    if (isLegal) literal.value.asInteger = value;
    return literal;
}

Literal ofLong(size_t length, int32_t value, bool isLegal = true) {
    Literal literal{length, isLegal ? int16_t{0} : Message::IllegalNumber, ORX_DATATYPE_LONG};
    literal.value.type = ORX_VT_LONG;
    if (isLegal) literal.value.asLong = value;
    return literal;
}

// The caller picks the error, because an infinite value is an Overflow behind "#" or an exponent,
// but an IllegalNumber when it came from plain digits.
Literal ofDouble(size_t length, double value, int16_t errorWhenInfinite) {
    Literal literal{length, 0, ORX_DATATYPE_DOUBLE};
    literal.value.type = ORX_VT_DOUBLE;
    if (std::isinf(value))
        literal.error = errorWhenInfinite;
    else
        literal.value.asDouble = value;
    return literal;
}

Literal ofSingle(size_t length, double value) {
    // Just under the smallest positive float. Anything lower stays 0 without an error.
    constexpr double smallest = 1.401298E-45;
    Literal literal{length, 0, ORX_DATATYPE_SINGLE};
    literal.value.type = ORX_VT_SINGLE;
    if (value > FLT_MAX)
        literal.error = Message::Overflow;
    else if (value >= smallest)
        literal.value.asSingle = float(value);
    return literal;
}

Literal ofCurrency(size_t length, std::string_view number, const International& settings) {
    Literal literal{length, 0, ORX_DATATYPE_CURRENCY};
    literal.value.type = ORX_VT_CURRENCY;
    ORX_CURRENCY amount = 0;
    // Parsed from the text once more, since the double may have rounded a long amount.
    if (parseCurrency(number, settings, amount))
        literal.error = Message::IllegalNumber;
    else
        literal.value.asCurrency = amount;
    return literal;
}

char characterAt(std::string_view text, size_t position) {
    return position < text.size() ? text[position] : '\0';
}

// Leading zeros count as digits.
bool isAtMost(std::string_view digits, std::string_view most) {
    // Digits of equal count compare as text just as they do as numbers. 000007 has six digits, one
    // more than 32767, and so becomes a Long.
    return digits.size() < most.size() || (digits.size() == most.size() && digits <= most);
}

Literal readWhole(std::string_view digits, char suffix, double value) {
    bool fitsInteger = isAtMost(digits, "32767"), fitsLong = isAtMost(digits, "2147483647");
    // Casting a double beyond the range to int32_t would be undefined. 40000 gives a Long,
    // 3000000000 a Double, and 40000% is illegal.
    int32_t whole = fitsLong ? int32_t(value) : 0;
    size_t length = digits.size();
    if (suffix == '%') return ofInteger(length + 1, int16_t(whole), fitsInteger);
    if (suffix == '&') return ofLong(length + 1, whole, fitsLong);
    if (fitsInteger) return ofInteger(length, int16_t(whole));
    if (fitsLong) return ofLong(length, whole);
    return ofDouble(length, value, Message::IllegalNumber);
}

Literal readDecimalLiteral(std::string_view text, const International& settings) {
    double value;
    size_t length = readDecimal(text, value);
    std::string_view number = text.substr(0, length);
    switch (char suffix = characterAt(text, length)) {
        case '!': return ofSingle(length + 1, value);
        case '#': return ofDouble(length + 1, value, Message::Overflow);
        case '@': return ofCurrency(length + 1, number, settings);
        default:
            // A point or an exponent makes it a Double: of 1.5% only 1.5 is taken, and the "%" is
            // left for the next token.
            bool isWhole = number.find_first_not_of("0123456789") == std::string_view::npos;
            return isWhole ? readWhole(number, suffix, value) : ofDouble(length, value, Message::Overflow);
    }
}

// The bits that the digits take; leading zeros count. Octal digits don't fill words, so that the first of
// them takes only what it needs.
size_t bitsOf(std::string_view digits, int base) {
    if (base == 16) return digits.size() * 4;
    // &O177777 takes 5 * 3 + 1 = 16 bits and fits an Integer; &O200000 takes 17 and doesn't.
    return (digits.size() - 1) * 3 + size_t(std::bit_width(uint8_t(digits[0] - '0')));
}

// The digits stand behind "&H" or "&O".
Literal readRadix(std::string_view text, int base) {
    constexpr size_t prefix = 2;
    text.remove_prefix(prefix);
    size_t count =
        std::min(text.find_first_not_of(base == 16 ? "0123456789abcdefABCDEF" : "01234567"), text.size());
    if (count == 0) return {};
    std::string_view digits = text.substr(0, count);
    size_t bits = bitsOf(digits, base), length = prefix + count;
    uint32_t value = 0;
    // Too large a number leaves the value at 0, but bits is above 32 then, and each return below
    // reports it.
    std::from_chars(digits.begin(), digits.end(), value, base);
    char suffix = characterAt(text, count);
    if (suffix == '%') return ofInteger(length + 1, int16_t(value), bits <= 16);
    if (suffix == '&') return ofLong(length + 1, int32_t(value), bits <= 32);
    // The top bit becomes the sign: &HFFFF is the Integer -1, &HFFFF& the Long 65535, and &H0FFFF,
    // with 20 bits, a Long too.
    return bits <= 16 ? ofInteger(length, int16_t(value)) : ofLong(length, int32_t(value), bits <= 32);
}

}  // namespace

NumberLiteral readNumberLiteral(std::string_view text, const International& settings) {
    if (characterAt(text, 0) != '&') return readDecimalLiteral(text, settings);
    char radix = platform::toUpper(characterAt(text, 1));
    return radix == 'H' ? readRadix(text, 16) : radix == 'O' ? readRadix(text, 8) : Literal{};
}
