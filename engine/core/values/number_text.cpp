/*
 * Writes Doubles as decimal text and reads them back. For writing, doubleToDecimal supplies digits
 * and an exponent, and doubleToText lays them out plainly or with an E. For reading, a Cursor
 * walks over the text: isNumberText checks the form, readDecimal finds the extent of the number
 * and leaves the conversion to from_chars, and textToDouble joins the two and turns infinity into
 * an error.
 */
#include "core/values/number_text.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <string>

#include "core/errors/message_names.h"
#include "core/values/decimal.h"
#include "platform/character_kinds.h"

namespace {

// Walks over a text; at its end it stands on a NUL.
class Cursor {
public:
    explicit Cursor(std::string_view wholeText) : text(wholeText) {}

    // The end and a NUL in the text look the same, so every scan stops at the first NUL and needs
    // no check of its own for the end.
    char Current() const { return position < text.size() ? text[position] : '\0'; }
    char Next() const { return position + 1 < text.size() ? text[position + 1] : '\0'; }
    bool AtEnd() const { return Current() == '\0'; }
    std::size_t Position() const { return position; }
    void MoveTo(std::size_t newPosition) { position = newPosition; }

    bool Skip(std::string_view oneOf) {
        if (AtEnd() || oneOf.find(Current()) == std::string_view::npos) return false;
        ++position;
        return true;
    }
    void SkipBlanks() {
        while (Skip(" ")) {
        }
    }
    bool SkipDigits() {
        std::size_t start = position;
        while (platform::isDigit(Current())) ++position;
        return position > start;
    }
    bool SkipExponent() {
        std::size_t start = position;
        if (Skip("eEdD")) {
            Skip("+-");
            if (SkipDigits()) return true;
        }
        // A letter without digits is no exponent, so the sign and the letter are given back: in
        // "1e+" the number ends behind the 1.
        position = start;
        return false;
    }

private:
    std::string_view text;
    std::size_t position = 0;
};

// Of a number outside the range of a Double: whether it is too large rather than too small. The exponent
// is its letter, perhaps a sign, and digits, or nothing.
bool isLarge(std::string_view mantissa, std::string_view exponent) {
    bool negative = exponent.size() > 1 && exponent[1] == '-';
    std::size_t start = std::min(exponent.find_first_of("0123456789"), exponent.size());
    std::int64_t place = 0;
    // An exponent too long even for 64 bits outweighs the mantissa, so its sign alone decides.
    // Without an exponent, place stays 0.
    if (std::from_chars(exponent.data() + start, exponent.data() + exponent.size(), place).ec ==
        std::errc::result_out_of_range) {
        return !negative;
    }
    std::size_t point = std::min(mantissa.find('.'), mantissa.size());
    std::size_t firstDigit = mantissa.find_first_not_of("0.");
    // Adds the place of the first digit that isn't 0 to the exponent. "123.4e400" gives 400 + 3,
    // which is too large; "0.001e-400" gives -400 - 3, which is too small.
    return (negative ? -place : place) + static_cast<std::int64_t>(point - firstDigit) > 0;
}

NumberText nonFiniteText(double value) {
    NumberText text;
    // Looks at the sign bit, because a comparison with 0 is false for any NaN.
    if (std::signbit(value)) text.Append('-');
    text.Append(std::isnan(value) ? "NAN" : "INF");
    return text;
}

}  // namespace

void NumberText::AppendNumber(std::int64_t number, int minimumDigits) {
    char digits[24];
    char* end = std::to_chars(digits, digits + sizeof digits, number).ptr;
    int count = static_cast<int>(end - digits);
    // Fills up with zeros in front: 5 with at least two digits becomes "05".
    if (count < minimumDigits) Append(static_cast<std::size_t>(minimumDigits - count), '0');
    Append(std::string_view(digits, static_cast<std::size_t>(count)));
}

NumberText doubleToText(double value, int digits, char decimalCharacter) {
    if (!std::isfinite(value)) return nonFiniteText(value);
    NumberText text;
    Decimal decimal = doubleToDecimal(value, digits);
    // Returns before the sign is written, so a zero never carries a minus.
    if (decimal.IsZero()) {
        text.Append('0');
        return text;
    }
    if (decimal.negative) text.Append('-');

    std::string_view significant(decimal.digits, static_cast<std::size_t>(decimal.count));
    int exponent = decimal.exponent;
    // The value is 0.digits times ten to the exponent, and places counts the digits that plain
    // notation needs. 1234.5 has the exponent 4 and needs 5; 0.00012 has -3 and needs 2 + 3 = 5.
    // With 15 digits allowed, 1E+20 would need 21 and gets an E, whose exponent is one less as one
    // digit stands before the point.
    int places = exponent > 0 ? std::max(exponent, decimal.count) : decimal.count - exponent;
    if (places > digits) {
        text.Append(significant[0]);
        if (decimal.count > 1) text.Append(decimalCharacter);
        text.Append(significant.substr(1));
        text.Append(exponent > 0 ? "E+" : "E-");
        text.AppendNumber(std::abs(exponent - 1));
    } else if (exponent > 0) {
        std::size_t whole = static_cast<std::size_t>(std::min(exponent, decimal.count));
        // For 1200 the digits are "12" and the exponent is 4, so two zeros follow. For 12.5 the
        // first two digits come before the point and "5" behind it.
        text.Append(significant.substr(0, whole));
        text.Append(static_cast<std::size_t>(exponent) - whole, '0');
        if (decimal.count > exponent) text.Append(decimalCharacter);
        text.Append(significant.substr(whole));
    } else {
        text.Append(decimalCharacter);
        text.Append(static_cast<std::size_t>(-exponent), '0');
        text.Append(significant);
    }
    return text;
}

NumberText signedNumberText(double value, int digits, char decimalCharacter) {
    NumberText unsignedText = doubleToText(value, digits, decimalCharacter);
    // Goes by the text and not by the value, so a negative zero gets the blank too.
    if (unsignedText.Text()[0] == '-') return unsignedText;
    NumberText text;
    text.Append(' ');
    text.Append(unsignedText);
    return text;
}

bool isNumberText(std::string_view text) {
    Cursor at(text);
    if (at.AtEnd()) return true;
    at.SkipBlanks();
    at.Skip("+-");
    bool wholeDigits = at.SkipDigits();
    if (at.Skip(".")) {
        // A point without digits behind it must end the text.
        if (!at.SkipDigits()) return at.AtEnd();
    } else if (!wholeDigits) {
        // Blanks alone end up here and are no number, although empty text is one.
        return false;
    }
    at.SkipExponent();
    at.SkipBlanks();
    return at.AtEnd();
}

// Each part may be missing, so blanks alone pass here, unlike in isNumberText.
bool isIntegerText(std::string_view text) {
    Cursor at(text);
    at.SkipBlanks();
    at.Skip("+-");
    at.SkipDigits();
    at.SkipBlanks();
    return at.AtEnd();
}

std::int16_t textToDouble(std::string_view text, double& value) {
    if (!isNumberText(text)) return Message::TypeMismatch;
    // For empty text nothing is found, and the limit keeps substr from throwing.
    std::size_t start = std::min(text.find_first_not_of(' '), text.size());
    double read = 0;
    readDecimal(text.substr(start), read);
    // The caller's value is written only on success.
    if (std::isinf(read)) return Message::Overflow;
    value = read;
    return 0;
}

std::size_t readDecimal(std::string_view text, double& value) {
    value = 0;
    Cursor at(text);
    bool negative = at.Current() == '-';
    at.Skip("+-");
    // The sign is left out of the number, as from_chars takes no plus; a minus is applied at the
    // end.
    std::size_t start = at.Position();
    bool hasDigits = at.SkipDigits();
    if (at.Skip(".")) hasDigits |= at.SkipDigits();
    if (!hasDigits) return 0;
    std::string_view mantissa = text.substr(start, at.Position() - start);
    at.SkipExponent();
    std::string_view number = text.substr(start, at.Position() - start);
    std::string_view exponent = number.substr(mantissa.size());

    // Declared outside the block because number refers to it until from_chars has run. The copy is
    // needed as from_chars knows no "d", and its letter stands right behind the mantissa.
    std::string withLetterE;
    if (exponent.starts_with('d') || exponent.starts_with('D')) {
        withLetterE = number;
        withLetterE[mantissa.size()] = 'e';
        number = withLetterE;
    }
    // from_chars reports too large and too small with the same error and leaves the value alone,
    // so isLarge has to tell them apart.
    if (std::from_chars(number.data(), number.data() + number.size(), value).ec ==
        std::errc::result_out_of_range) {
        value = isLarge(mantissa, exponent) ? std::numeric_limits<double>::infinity() : 0;
    }
    if (negative) value = -value;
    // Counts the sign and the exponent as well: "-1.5d3x" gives -1500 and returns 6.
    return at.Position();
}
