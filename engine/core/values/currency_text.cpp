/*
 * Writes amounts as text and reads them back under the international settings. Each reading
 * function ends in parse, which cuts sign and symbol in the order that the negative format needs
 * and leaves the digits to readAmount. That one knows just the point as decimal character, so
 * shownTextToCurrency first rewrites other separators. Errors are returned as codes, and the value
 * is 0 then.
 */
#include "core/values/currency_text.h"

#include <algorithm>
#include <string>

#include "core/errors/message_names.h"
#include "core/values/currency.h"
#include "core/values/international.h"
#include "platform/character_kinds.h"

namespace {

// Both tell whether there was anything to cut.
bool cutFront(std::string_view& text, char character) {
    std::size_t length = text.size();
    while (text.starts_with(character)) text.remove_prefix(1);
    return text.size() < length;
}

bool cutBack(std::string_view& text, char character) {
    std::size_t length = text.size();
    while (text.ends_with(character)) text.remove_suffix(1);
    return text.size() < length;
}

// Unlike the overloads for a character, these two cut one occurrence at most.
void cutFront(std::string_view& text, std::string_view cut) {
    if (text.starts_with(cut)) text.remove_prefix(cut.size());
}

void cutBack(std::string_view& text, std::string_view cut) {
    if (text.ends_with(cut)) text.remove_suffix(cut.size());
}

void cutBlanks(std::string_view& text) {
    cutFront(text, ' ');
    cutBack(text, ' ');
}

enum class SignPlace { None, Parentheses, Before, After };

// By the number of the negative currency format.
constexpr SignPlace signPlaces[] = {
    SignPlace::Parentheses, SignPlace::Before, SignPlace::Before, SignPlace::After,  SignPlace::Parentheses,
    SignPlace::Before,      SignPlace::After,  SignPlace::After,  SignPlace::Before, SignPlace::Before,
    SignPlace::After,       SignPlace::After,  SignPlace::Before, SignPlace::After,
};

// In these formats the symbol is at the outer edge, as in "$-5" for format 2. parse has to cut it
// first, or cutSign wouldn't meet the minus.
bool symbolStandsOutsideSign(int negativeFormat) {
    return negativeFormat == 2 || negativeFormat == 6 || negativeFormat == 12 || negativeFormat == 13;
}

void cutSymbol(std::string_view& text, const International& settings) {
    // An unknown format leaves the text alone. In a known one, a missing symbol is no error.
    if (settings.currencyFormat < 0 || settings.currencyFormat > 3) return;
    cutBlanks(text);
    if (settings.currencyFormat % 2 == 1) {
        cutBack(text, settings.currencySymbol);
    } else {
        cutFront(text, settings.currencySymbol);
    }
    cutBlanks(text);
}

// Cuts the sign. False when a parenthesis stays open.
bool cutSign(std::string_view& text, int negativeFormat, bool& negative) {
    bool known = negativeFormat >= 0 && negativeFormat < static_cast<int>(std::size(signPlaces));
    switch (known ? signPlaces[negativeFormat] : SignPlace::None) {
        case SignPlace::None: return true;
        case SignPlace::Before: negative = cutFront(text, '-'); return true;
        case SignPlace::After: negative = cutBack(text, '-'); return true;
        case SignPlace::Parentheses:
            // Without an opening parenthesis the amount is positive; a lone closing one stays in
            // the text, and readAmount refuses it.
            if (!cutFront(text, '(')) return true;
            negative = cutBack(text, ')');
            return negative;
    }
    return true;
}

// Collects an amount digit by digit, downwards because the range reaches one further there.
class Collector {
public:
    void Append(int digit) {
        // The flag stays set once a step has overflowed, so later digits can't hide it.
        tooLarge |= __builtin_mul_overflow(amount, 10, &amount);
        Add(digit);
    }
    void Add(int units) { tooLarge |= __builtin_sub_overflow(amount, units, &amount); }

    bool Finish(bool negative, ORX_CURRENCY& value) {
        // 922337203685477.5808 has no room as a positive amount and fails here, while with a minus
        // it is the smallest amount.
        if (!negative) tooLarge |= __builtin_sub_overflow(0, amount, &amount);
        value = tooLarge ? 0 : amount;
        return !tooLarge;
    }

private:
    ORX_CURRENCY amount = 0;
    bool tooLarge = false;
};

// Digits with at most one point, up to the end or a comma.
std::int16_t readAmount(std::string_view text, bool negative, ORX_CURRENCY& value) {
    constexpr int decimals = 4;
    Collector amount;
    std::size_t at = 0;
    auto digitHere = [&] { return at < text.size() && platform::isDigit(text[at]); };

    for (; digitHere(); ++at) amount.Append(text[at] - '0');
    int read = 0;
    if (at < text.size() && text[at] == '.') {
        ++at;
        for (; read < decimals && digitHere(); ++at, ++read) amount.Append(text[at] - '0');
        // A digit is left here just when four decimals were read. The fifth one alone decides, and
        // halves go away from zero: 1.23455 becomes 12346 units. The rest is skipped.
        if (digitHere() && text[at] >= '5') amount.Add(1);
        while (digitHere()) ++at;
    }
    // Fills up to ten-thousandths, so 1.5 gives 15000. Text without digits gets here too, and an
    // empty one gives 0.
    for (; read < decimals; ++read) amount.Append(0);

    if (!amount.Finish(negative, value)) return Message::Overflow;
    std::string_view rest = text.substr(at);
    cutFront(rest, ' ');
    if (rest.empty() || rest[0] == ',') return 0;
    value = 0;
    return Message::IllegalNumber;
}

std::int16_t parse(std::string_view text, const International& settings, bool signInFront,
                   ORX_CURRENCY& value) {
    value = 0;
    // Text ends at the first null character; without one, all of it stays.
    text = text.substr(0, text.find('\0'));
    cutBlanks(text);
    bool minus = signInFront && text.starts_with('-');
    // A lone "+" isn't taken as a sign, so readAmount refuses it, whereas a lone "-" reads as 0.
    bool plus = signInFront && text.starts_with('+') && text.size() > 1;
    if (minus || plus) text.remove_prefix(1);

    bool symbolFirst = symbolStandsOutsideSign(settings.negativeCurrencyFormat);
    if (symbolFirst) cutSymbol(text, settings);
    bool negative = false;
    if (!cutSign(text, settings.negativeCurrencyFormat, negative)) return Message::IllegalNumber;
    // One sign is the limit: "-(5)" is refused in a format with parentheses.
    if ((minus || plus) && negative) return Message::IllegalNumber;
    if (!symbolFirst) cutSymbol(text, settings);
    return readAmount(text, minus || negative, value);
}

// The text without the thousands separators that stand between digits before the point.
std::string withoutGrouping(std::string_view text, char separator, std::size_t point) {
    std::string plain;
    for (std::size_t at = 0; at < text.size(); ++at) {
        // The neighbours are looked up in the original text, so both separators of "1,,2" stay.
        // The size of a group doesn't matter here.
        bool groups = text[at] == separator && at > 0 && at + 1 < point && platform::isDigit(text[at - 1]) &&
                      platform::isDigit(text[at + 1]);
        if (!groups) plain += text[at];
    }
    return plain;
}

// Of 1.234.567, where none can be the one before the decimals. A symbol such as "kr." may have it too.
bool dividesThousands(std::string_view text, char separator) {
    while (!text.empty() && !platform::isDigit(text.front())) text.remove_prefix(1);
    while (!text.empty() && !platform::isDigit(text.back())) text.remove_suffix(1);
    // A single separator could also be meant as a decimal point.
    if (std::ranges::count(text, separator) < 2) return false;
    for (std::size_t at = text.find(separator); at != text.npos; at = text.find(separator, at + 1)) {
        const std::string_view behind = text.substr(at + 1);
        const std::size_t digits =
            std::size_t(std::ranges::find_if_not(behind, platform::isDigit) - behind.begin());
        // Each separator needs exactly three digits behind it, so 1.234.56 doesn't pass.
        if (digits != 3) return false;
    }
    return true;
}

}  // namespace

NumberText currencyToText(ORX_CURRENCY value, char decimalCharacter) {
    // Negated as an unsigned number, because the smallest amount has no positive counterpart.
    std::uint64_t magnitude =
        value < 0 ? 0 - static_cast<std::uint64_t>(value) : static_cast<std::uint64_t>(value);
    auto whole = static_cast<std::int64_t>(magnitude / currencyUnit);
    auto fraction = static_cast<std::int64_t>(magnitude % currencyUnit);

    NumberText text;
    if (value < 0) text.Append('-');
    // A zero before the decimals is left out: 5000 gives ".5", but 0 gives "0".
    if (whole != 0 || fraction == 0) text.AppendNumber(whole);
    if (fraction != 0) {
        text.Append(decimalCharacter);
        int digits = 4;
        // Drops zeros at the end and counts the places that remain. 10500 has the fraction 500,
        // which becomes 5 in 2 places, for 1.05.
        for (; fraction % 10 == 0; fraction /= 10) --digits;
        text.AppendNumber(fraction, digits);
    }
    return text;
}

// Accepts a sign just where the negative format has it, whereas parseCurrencyField also takes one
// in front of everything.
std::int16_t parseCurrency(std::string_view text, const International& settings, ORX_CURRENCY& value) {
    return parse(text, settings, false, value);
}

std::int16_t parseCurrencyField(std::string_view text, const International& settings, ORX_CURRENCY& value) {
    return parse(text, settings, true, value);
}

std::int16_t textToCurrency(std::string_view text, const International& settings, ORX_CURRENCY& value) {
    value = 0;
    // Without a point the limit is the length, which keeps withoutGrouping from looking behind the
    // last character.
    std::string plain =
        withoutGrouping(text, settings.thousandsSeparator, std::min(text.find('.'), text.size()));
    // readAmount would stop at a comma and accept what precedes it, so "12,5" would pass as 12.
    if (plain.find(',') != std::string::npos) return Message::IllegalNumber;
    return parse(plain, settings, true, value);
}

std::int16_t shownTextToCurrency(std::string_view text, const International& settings, ORX_CURRENCY& value) {
    std::size_t point = text.find(settings.decimalSeparator);
    if (point == text.npos && dividesThousands(text, settings.thousandsSeparator))
        return parse(withoutGrouping(text, settings.thousandsSeparator, text.size()), settings, true, value);
    // With a comma for decimals and a point for thousands, "1.234" gets here and keeps its point
    // as a decimal one, while "1.234.567" was read as a whole number above.
    if (settings.decimalSeparator == '.' || point == text.npos) return textToCurrency(text, settings, value);
    value = 0;
    // Copies the decimals before `text` is cut down to the whole part.
    std::string plain(text.substr(point + 1));
    if (plain.find(settings.decimalSeparator) != plain.npos) return Message::IllegalNumber;
    text = text.substr(0, point);
    // Puts the whole part and a point in front, so "1.234,5" becomes "1234.5".
    plain.insert(0, withoutGrouping(text, settings.thousandsSeparator, text.size()) + '.');
    return parse(plain, settings, true, value);
}
