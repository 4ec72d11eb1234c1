/*
 * Writes a number by a format of up to four sections. NumberFormat scans the format into sections,
 * counting places, scaling and exponents; digitsOf turns the value into decimal digits with an
 * exponent; round cuts these to what the chosen section shows. SectionWriter then walks the
 * section's text a second time and hands out the digits place by place. Both walks must therefore
 * skip quotes and escapes alike, or the places counted would differ from those written. A value
 * that rounds to zero changes over to the section for zero.
 */
#include "runtime/format/number_format.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>

#include "core/errors/error.h"
#include "core/values/date_text.h"
#include "core/values/decimal.h"

namespace {

// What the scan learns of a section before anything is written. The writer needs it in advance,
// since the first place already depends on how many follow.
struct Section {
    std::string_view text;
    int integerPlaces = 0;
    int fractionPlaces = 0;
    int requiredFraction = 0;  // fraction places up to the last "0"
    // "0.00%" gives 2, and "0,," gives -6, so that 1234567 is shown as 1.
    int scale = 0;             // powers of ten by which "%" and commas change the value
    bool hasExponent = false;
    bool hasGroups = false;
};

// The characters behind an "E" in a section: its sign and the "0" and "#" after that.
std::size_t exponentLength(std::string_view behind) {
    std::size_t end = behind.find_first_not_of("0#", 1);
    return std::min(end, behind.size());
}

class NumberFormat {
public:
    explicit NumberFormat(std::string_view format);

    // Null: the format has no section for the value.
    const Section* ForNull() const { return count == mostSections ? &sections[3] : nullptr; }
    // An empty section counts as absent: "0.00;;zero" has one for zero, but negative values use
    // the first.
    const Section& ForZero() const { return Has(2) ? sections[2] : sections[0]; }
    const Section& ForPositive() const { return sections[0]; }
    bool HasNegative() const { return Has(1); }
    const Section& ForNegative() const { return Has(1) ? sections[1] : sections[0]; }

    // Whether the value's digits are wanted for a section with an exponent.
    bool WantsExponent(bool negative) const {
        if (!negative) return sections[0].hasExponent;
        return sections[1].hasExponent || (count == 2 && sections[0].hasExponent);
    }

private:
    static constexpr int mostSections = 4;

    bool Has(int index) const { return !sections[index].text.empty(); }
    std::size_t ScanSection(std::string_view format, Section& section);

    Section sections[mostSections];
    int count = 0;
};

NumberFormat::NumberFormat(std::string_view format) {
    while (count < mostSections) {
        std::size_t length = ScanSection(format, sections[count++]);
        if (length == format.size()) break;
        // Also skips the semicolon. A format that ends with one leaves an empty last section,
        // which is still counted.
        format.remove_prefix(length + 1);
    }
}

// Returns the section's length: up to the semicolon or the end.
std::size_t NumberFormat::ScanSection(std::string_view format, Section& section) {
    bool afterPoint = false;
    int commas =
        0;  // behind the last place. They group digits when another one follows, and scale when none does
    std::size_t at = 0;
    for (; at < format.size() && format[at] != ';'; ++at) {
        switch (format[at]) {
            case '"': at = closingQuote(format, at); break;
            case '*':
            // The next character is text, even if it is a semicolon or a placeholder.
            case '\\': ++at; break;
            case '%': section.scale += 2; break;
            case '.':
                // Commas right before the point have no place behind them, so each of them divides
                // by 1000.
                section.scale -= 3 * commas;
                commas = 0;
                afterPoint = true;
                break;
            case '0':
            case '#':
                // Digits of the exponent are no places of the value; exponentLength finds them
                // again when writing.
                if (section.hasExponent) break;
                if (!afterPoint) {
                    ++section.integerPlaces;
                    // A comma between two places groups the digits: in "#,##0" it is still pending
                    // when the second "#" comes.
                    section.hasGroups |= commas > 0;
                } else {
                    ++section.fractionPlaces;
                    // A "#" before a later "0" has to be filled as well: "0.#0" requires two
                    // fraction places.
                    if (format[at] == '0') section.requiredFraction = section.fractionPlaces;
                }
                commas = 0;
                break;
            case ',':
                // Commas before the first place neither group nor scale.
                if (section.integerPlaces + section.fractionPlaces > 0 && !section.hasExponent) ++commas;
                break;
            case 'E':
            case 'e': {
                char sign = at + 1 < format.size() ? format[at + 1] : '\0';
                bool hasPlaces = section.integerPlaces + section.fractionPlaces > 0;
                if (!hasPlaces || (sign != '+' && sign != '-'))
                    throw illegalCall("E stands for an exponent, such as E+00; put text between quotes");
                section.hasExponent = true;
                ++at;
                break;
            }
        }
    }
    // Commas at the end of the section scale like those before the point.
    section.scale -= 3 * commas;
    // An escape as the last character moves the index past the end.
    at = std::min(at, format.size());
    section.text = format.substr(0, at);
    return at;
}

// Takes a whole number whose last digits are decimals: Currency holds 12.5 as 125000 with four of
// them, which gives the digits 125 and the exponent 2, meaning 0.125 times 100.
Decimal wholeDecimal(std::int64_t value, int decimals) {
    Decimal decimal;
    decimal.negative = value < 0;
    // Negated as unsigned, since the smallest negative value has no positive counterpart in its
    // signed type.
    std::uint64_t magnitude =
        decimal.negative ? 0 - static_cast<std::uint64_t>(value) : static_cast<std::uint64_t>(value);
    for (; magnitude != 0; magnitude /= 10) decimal.Append(static_cast<char>('0' + magnitude % 10));
    // The loop yields the last digit first.
    std::reverse(decimal.digits, decimal.digits + decimal.count);
    decimal.exponent = decimal.count - decimals;
    decimal.DropTrailingZeros();
    return decimal;
}

Decimal digitsOf(const ORX_VARIANT& value, const NumberFormat& format) {
    switch (value.type) {
        case ORX_VT_INTEGER: return wholeDecimal(value.asInteger, 0);
        case ORX_VT_LONG: return wholeDecimal(value.asLong, 0);
        case ORX_VT_CURRENCY: return wholeDecimal(value.asCurrency, 4);
        case ORX_VT_SINGLE:
            return doubleToDecimal(value.asSingle, format.WantsExponent(value.asSingle < 0) ? 16 : 9);
        case ORX_VT_DOUBLE:
        case ORX_VT_DATE:
            return doubleToDecimal(value.asDouble, format.WantsExponent(value.asDouble < 0) ? 16 : 15);
    }
    throw orxError(Message::IllegalFunctionCall);
}

// Rounds to what the section shows.
void round(Decimal& decimal, const Section& section, bool isSingle) {
    int places = section.integerPlaces + section.fractionPlaces;
    if (section.hasExponent) {
        // The scale is left out here, as WriteExponent adds it to the exponent instead of moving
        // the point.
        decimal.Round(places);
        return;
    }
    constexpr int singleDigits = 8;
    decimal.exponent += section.scale;
    // Digits before the point plus those shown behind it: 1234.567 has the exponent 4, so "0.00"
    // keeps 6 digits and gives 1234.57.
    int wanted = decimal.exponent + section.fractionPlaces;
    // Later digits of a Single are noise of its binary form: 0.1 would otherwise show as
    // 0.100000001 with nine fraction places.
    if (isSingle && places >= singleDigits) wanted = std::min(wanted, singleDigits);
    decimal.Round(wanted);
}

// Writes one section with the digits of a value, none of them for Null and zero.
class SectionWriter {
public:
    SectionWriter(TextBuffer& target, const Section& itsSection, const Decimal& value,
                  const International& international)
        : text(target), section(itsSection), decimal(value), settings(international) {
        // With an exponent the digits fill the places exactly, as the exponent makes up for the
        // shift. Otherwise the value's size decides, after rounding.
        integersLeft = value.IsZero()           ? 0
                       : itsSection.hasExponent ? itsSection.integerPlaces
                                                : value.exponent;
        placesLeft = itsSection.integerPlaces;
        requiredLeft = itsSection.requiredFraction;
    }

    void Write();

private:
    void WritePlace(char place);
    void WriteFractionPlace(char place);
    void WriteExponent(char letter, std::string_view shape);
    void WriteGroupSeparator(int digitsLeft) {
        // Counted from the point, so a separator follows when 3, 6 or more digits are still to
        // come before it.
        if (section.hasGroups && digitsLeft > 0 && digitsLeft % 3 == 0)
            text.Append(settings.thousandsSeparator);
    }
    // Zeros at the end of a value are not stored, so 1200 has the digits 12 and gets the rest
    // here.
    char NextDigit() { return nextDigit < decimal.count ? decimal.digits[nextDigit++] : '0'; }

    TextBuffer& text;
    const Section& section;
    const Decimal& decimal;
    const International& settings;

    int nextDigit = 0;
    int integersLeft;  // digits of the value before the point; negative: zeros after the point
    int placesLeft;    // places before the point that are still to come
    int requiredLeft;
    bool zeroSeen = false;
    bool afterPoint = false;
    bool exponentWritten = false;
};

void SectionWriter::Write() {
    std::string_view format = section.text;
    for (std::size_t at = 0; at < format.size(); ++at) {
        char character = format[at];
        switch (character) {
            case '"': {
                std::size_t closing = closingQuote(format, at);
                text.Append(format.substr(at + 1, closing - at - 1));
                at = closing;
                break;
            }
            case '*': ++at; break;
            case '\\':
                if (++at < format.size()) text.Append(format[at]);
                break;
            case ',': break;
            case '/': text.Append(settings.dateSeparator); break;
            case ':': text.Append(settings.timeSeparator); break;
            case '0':
            case '#':
            case '.':
                // Places behind a written exponent are ignored, in line with the scan.
                if (!exponentWritten) WritePlace(character);
                break;
            case 'E':
            case 'e': {
                std::string_view shape = format.substr(at + 1, exponentLength(format.substr(at + 1)));
                WriteExponent(character, shape);
                at += shape.size();
                break;
            }
            default: text.Append(character);
        }
    }
}

void SectionWriter::WritePlace(char place) {
    if (place == '0') zeroSeen = true;
    // The first placeholder takes all digits that have none.
    while (placesLeft < integersLeft) {
        // With "###,###.00", 1234567 has seven digits for six places, so the 1 and a separator go
        // out before the first place gets its own digit. A point without places before it brings
        // out the whole part in this way too.
        text.Append(NextDigit());
        WriteGroupSeparator(--integersLeft);
    }
    if (place == '.') {
        afterPoint = true;
        text.Append(settings.decimalSeparator);
    } else if (afterPoint) {
        WriteFractionPlace(place);
    } else {
        // The digits are aligned to the right: 7 in "000" leaves two places without a digit before
        // the last one takes it.
        bool hasDigit = integersLeft == placesLeft;
        if (hasDigit) --integersLeft;
        --placesLeft;
        // A "#" without a digit vanishes, unless a "0" before it has begun to fill up with zeros.
        if (!hasDigit && !zeroSeen) return;
        text.Append(hasDigit ? NextDigit() : '0');
        WriteGroupSeparator(placesLeft);
    }
}

void SectionWriter::WriteFractionPlace(char place) {
    // Zeros between the point and the first digit: 0.05 in "0.00" starts with -1 digits before the
    // point, so one 0 is written before the 5.
    if (integersLeft < placesLeft) {
        text.Append('0');
        --placesLeft;
    } else if (nextDigit < decimal.count || requiredLeft > 0 || place == '0') {
        text.Append(NextDigit());
    }
    if (requiredLeft > 0) --requiredLeft;
}

void SectionWriter::WriteExponent(char letter, std::string_view shape) {
    // The point stands behind the section's whole places, and the exponent makes up for it: 12345
    // has the exponent 5, and "0.00E+00" shows 1.23E+04.
    int exponent = decimal.IsZero() ? 0 : decimal.exponent - section.integerPlaces + section.scale;
    text.Append(letter);
    if (exponent < 0)
        text.Append('-');
    else if (shape[0] == '+')
        text.Append('+');

    auto width = std::count(shape.begin(), shape.end(), '0');
    // A "#" right behind the sign counts as one more digit, but only if a "0" follows. The index
    // is within the shape, as a zero was counted behind the sign.
    if (width > 0 && shape[1] == '#') ++width;
    text.AppendNumber(std::abs(exponent), static_cast<int>(std::clamp<std::ptrdiff_t>(width, 1, 3)));
    exponentWritten = true;
}

}  // namespace

void appendFormattedNumber(TextBuffer& text, const ORX_VARIANT& value, std::string_view formatText,
                           const International& settings) {
    NumberFormat format(formatText);
    Decimal zero;
    if (value.type == ORX_VT_NULL) {
        // Null shows nothing unless the format has a fourth section.
        if (const Section* section = format.ForNull()) SectionWriter(text, *section, zero, settings).Write();
        return;
    }
    Decimal decimal = digitsOf(value, format);
    if (!decimal.IsZero()) {
        const Section& section = decimal.negative ? format.ForNegative() : format.ForPositive();
        // A section of its own for negative values brings its own sign or brackets; without one
        // the minus is put in front.
        if (decimal.negative && !format.HasNegative()) text.Append('-');
        round(decimal, section, value.type == ORX_VT_SINGLE);
        // Rounding may leave nothing: 0.001 with "0.00;;zero" ends up as "zero".
        if (!decimal.IsZero()) {
            SectionWriter(text, section, decimal, settings).Write();
            return;
        }
    }
    SectionWriter(text, format.ForZero(), zero, settings).Write();
}
