/*
 * Computes what the operators and functions of formulas mean. The parser gets its functions from
 * the table of operators and by name from formulaAggregate and formulaMoment. Arithmetic goes
 * through calculate, which turns operands into numbers, tries whole decimal units first and uses
 * doubles where those don't suffice. Comparisons go through compare, which Min and Max use as
 * well. Missing values pass through arithmetic as missing and are left out of aggregates.
 */
#include "reporting/documents/formula_operations.h"

#include <algorithm>
#include <cmath>
#include <compare>
#include <initializer_list>
#include <optional>
#include <string>
#include <type_traits>
#include <utility>

#include "platform/letter_case.h"
#include "reporting/documents/formula.h"

namespace reporting {

namespace {

// A missing value stays missing.
Value numberOf(const Value& value) {
    // True is -1, so computing with a condition can lower a result: 5 + True is 4.
    if (auto* truth = std::get_if<bool>(&value)) return std::int64_t{*truth ? -1 : 0};
    if (std::holds_alternative<DateTime>(value)) throw FormulaError("A date can't be used as a number.");
    auto* text = std::get_if<std::string>(&value);
    if (!text) return value;
    Value number = parseNumber(*text);
    if (isMissing(number)) throw FormulaError("\"" + shownValue(*text) + "\" is no number.");
    return number;
}

// Takes what numberOf returns, but no missing value: std::get would throw for it.
double doubleOf(const Value& number) {
    auto* whole = std::get_if<std::int64_t>(&number);
    return whole ? static_cast<double>(*whole) : std::get<double>(number);
}

constexpr double mostExact = 9007199254740992;  // whole numbers up to it are exact as doubles

bool isExact(std::int64_t units) {
    // The limit itself is left out, because 9007199254740993 is rounded to it when converted and
    // would pass. Converting before std::abs also avoids an overflow for the lowest whole number.
    return std::abs(static_cast<double>(units)) < mostExact;
}

// A decimal number: 1.25 is 125 units with 2 places. With doubles, 0.1+0.2 would be more than 0.3.
struct Decimal {
    std::int64_t units = 0;
    int places = 0;

    static std::optional<Decimal> Of(const Value& number) {
        if (auto* whole = std::get_if<std::int64_t>(&number)) return Decimal{*whole, 0};
        // Goes by the written digits of a double rather than its bits, so 0.1 is 1 unit with 1
        // place.
        std::string text = toText(number);
        // Without a point, this becomes the last position and places is 0. For "1.25", the point
        // is at 1 and places is 4 - 1 - 1 = 2.
        std::size_t point = std::min(text.find('.'), text.size() - 1);
        int places = static_cast<int>(text.size() - 1 - point);
        if (places) text.erase(point, 1);
        Value units = parseNumber(text);
        // Texts with an exponent, infinity and NaN contain other characters and are no decimals
        // here.
        bool isWhole = text.find_first_not_of("-0123456789") == text.npos;
        auto* whole = isWhole ? std::get_if<std::int64_t>(&units) : nullptr;
        return whole ? std::optional(Decimal{*whole, places}) : std::nullopt;
    }

    // False: the units overflow.
    bool TakePlaces(int wanted) {
        // 1.5 taken to 2 places goes from 15 to 150 units. After an overflow the units are
        // wrapped, so a decimal for which this returned false must not be used any more.
        for (; places < wanted; ++places)
            if (__builtin_mul_overflow(units, 10, &units)) return false;
        return true;
    }
    bool Add(Decimal other) {
        // Both get the larger number of places: 0.1 + 0.25 is 10 + 25 = 35 units with 2 places.
        // The other one is a copy, so widening it doesn't change the caller's.
        return TakePlaces(other.places) && other.TakePlaces(places) &&
               !__builtin_add_overflow(units, other.units, &units);
    }
    Value Number() const {
        // From 2^53 on, dividing would round twice, first the units and then the quotient. Parsing
        // the digits with an exponent rounds once.
        if (places && !isExact(units))
            return parseNumber(std::to_string(units) + "e-" + std::to_string(places));
        return places ? numberValue(static_cast<double>(units) / std::pow(10, places)) : Value(units);
    }
};

// Each operation computes with decimal numbers. Where they overflow, it uses doubles.
struct Addition {
    // Gives nothing where the units don't suffice, and calculate then turns to Near. The other
    // operations keep to the same pair of functions.
    static std::optional<Value> Exact(Decimal a, Decimal b) {
        return a.Add(b) ? std::optional(a.Number()) : std::nullopt;
    }
    static double Near(double a, double b) { return a + b; }
};
struct Subtraction {
    static std::optional<Value> Exact(Decimal a, Decimal b) {
        bool isDone = a.TakePlaces(b.places) && b.TakePlaces(a.places) &&
                      !__builtin_sub_overflow(a.units, b.units, &a.units);
        return isDone ? std::optional(a.Number()) : std::nullopt;
    }
    static double Near(double a, double b) { return a - b; }
};
struct Multiplication {
    static std::optional<Value> Exact(Decimal a, Decimal b) {
        // Places add up: 1.5 * 0.25 is 15 * 25 = 375 units with 1 + 2 = 3 places, which is 0.375.
        a.places += b.places;
        if (__builtin_mul_overflow(a.units, b.units, &a.units)) return std::nullopt;
        // Products of whole numbers stay exact over the full 64 bits. Those with places go to
        // doubles when their units are no longer exact.
        return a.places && !isExact(a.units) ? std::nullopt : std::optional(a.Number());
    }
    static double Near(double a, double b) { return a * b; }
};
struct Division {
    static std::optional<Value> Exact(Decimal a, Decimal b) {
        // With equal places the powers of ten cancel out, so the units can be divided directly:
        // 0.3 / 0.1 becomes 3 / 1, which is 3, whereas doubles give slightly less.
        bool isDone =
            a.TakePlaces(b.places) && b.TakePlaces(a.places) && isExact(a.units) && isExact(b.units);
        if (!isDone) return std::nullopt;
        return numberValue(static_cast<double>(a.units) / static_cast<double>(b.units));
    }
    static double Near(double a, double b) { return a / b; }
};

template <class Kind>
Value calculate(const Value& left, const Value& right) {
    Value a = numberOf(left), b = numberOf(right);
    // Comes after both conversions, so a text that is no number is an error even beside a missing
    // value. It comes before the check for zero, so a missing value divided by 0 is missing.
    if (isMissing(a) || isMissing(b)) return {};
    if (std::is_same_v<Kind, Division> && doubleOf(b) == 0) throw FormulaError("Division by zero.");
    std::optional<Decimal> decimalA = Decimal::Of(a), decimalB = Decimal::Of(b);
    std::optional<Value> exact = decimalA && decimalB ? Kind::Exact(*decimalA, *decimalB) : std::nullopt;
    return exact ? *exact : numberValue(Kind::Near(doubleOf(a), doubleOf(b)));
}

Value join(const Value& left, const Value& right) {
    return toText(left) + toText(right);
}

// -1, 0 or 1. Dates can be compared with dates and texts that are dates, texts with texts and numbers.
int compare(const Value& left, const Value& right) {
    // Takes both the orderings of <=> and the plain number of std::string::compare, as each can be
    // compared with 0.
    auto sign = [](auto order) { return int(order > 0) - int(order < 0); };
    auto *dateA = std::get_if<DateTime>(&left), *dateB = std::get_if<DateTime>(&right);
    if (dateA && dateB) return sign(*dateA <=> *dateB);
    if (dateA || dateB) {
        auto* text = std::get_if<std::string>(dateA ? &right : &left);
        std::optional<DateTime> date = text ? parseDateTime(*text) : std::nullopt;
        if (!date)
            throw FormulaError("A date can only be compared with another one, such as \"2023-01-09\".");
        // As in conditions, a date without a time means the whole day, and a time without a fraction the
        // whole second.
        DateTime compared = dateA ? *dateA : *dateB;
        // The text sets the precision: 2023-01-09 14:30 equals "2023-01-09", since its time is
        // dropped first, but it is greater than "2023-01-09 14:00".
        if (text->find(':') == text->npos)
            compared = {compared.year, compared.month, compared.day};
        else if (text->find('.') == text->npos)
            compared.microsecond = 0;
        // The order has to be that of left to right, whichever side the date is on.
        return dateA ? sign(compared <=> *date) : sign(*date <=> compared);
    }
    auto *textA = std::get_if<std::string>(&left), *textB = std::get_if<std::string>(&right);
    // Two texts are compared as texts even if both look like numbers, so "10" is less than "9".
    // Beside a number, "10" is read as a number.
    if (textA && textB) return sign(textA->compare(*textB));
    Value a = numberOf(left), b = numberOf(right);
    auto *wholeA = std::get_if<std::int64_t>(&a), *wholeB = std::get_if<std::int64_t>(&b);
    // Whole numbers are compared as such, because doubles would make large neighbours equal.
    if (wholeA && wholeB) return sign(*wholeA <=> *wholeB);
    return sign(std::weak_order(doubleOf(a), doubleOf(b)));  // which also orders NaN
}

bool isEmpty(const Value& value) {
    auto* text = std::get_if<std::string>(&value);
    return text && text->empty();
}

// The flags are the results for less, equal and greater. Operators for equality are those with the
// same result on both sides, as <true, false, true> for "<>".
template <bool ifLess, bool ifEqual, bool ifGreater>
Value comparison(const Value& left, const Value& right) {
    constexpr bool isForEquality = ifLess == ifGreater;
    // A comparison with "" asks whether there is a value. It avoids compare, which would throw for
    // a date or a number beside an empty text.
    if (isForEquality && (isEmpty(left) || isEmpty(right))) {
        const Value& other = isEmpty(left) ? right : left;
        return isMissing(other) || isEmpty(other) ? ifEqual : !ifEqual;
    }
    // Apart from that, comparing a missing value gives a missing one, which isTrue takes as false.
    // So neither [A] = 5 nor [A] <> 5 selects a row without a value.
    if (isMissing(left) || isMissing(right)) return {};
    int order = compare(left, right);
    if (order < 0) return ifLess;
    return order > 0 ? ifGreater : ifEqual;
}

Value both(const Value& left, const Value& right) {
    return isTrue(left) && isTrue(right);
}
Value either(const Value& left, const Value& right) {
    return isTrue(left) || isTrue(right);
}

Value smaller(const Value& best, const Value& value) {
    // The missing value that best starts with gives way to the first real one. Among equal values
    // the earlier one stays.
    return isMissing(best) || compare(value, best) < 0 ? value : best;
}
Value larger(const Value& best, const Value& value) {
    return isMissing(best) || compare(value, best) > 0 ? value : best;
}

// Nothing: the sum overflows, or a value is no decimal number.
std::optional<Value> exactSum(const ResultColumn& column) {
    Decimal sum;
    for (std::size_t row = 0; row < column.Count(); ++row) {
        if (column.IsMissing(row)) continue;
        std::optional<Decimal> number = Decimal::Of(numberOf(column.At(row)));
        // One unsuitable value gives up the whole exact sum, and sum begins again from the first
        // row.
        if (!number || !sum.Add(*number)) return std::nullopt;
    }
    return sum.Number();
}

Value sum(const ResultColumn& column) {
    if (std::optional<Value> exact = exactSum(column)) return *exact;
    // Starts with 0 because a missing start would make every sum missing. Rows without a value are
    // skipped for the same reason.
    Value sum = std::int64_t{0};
    for (std::size_t row = 0; row < column.Count(); ++row) {
        if (!column.IsMissing(row)) sum = calculate<Addition>(sum, column.At(row));
    }
    return sum;
}

Value countOf(const ResultColumn& column) {
    std::int64_t count = 0;
    for (std::size_t row = 0; row < column.Count(); ++row) count += !column.IsMissing(row);
    return count;
}

// Goes through the column with smaller or larger as the step. A column without values gives a
// missing result, not 0 as sum does.
template <FormulaOperation better>
Value best(const ResultColumn& column) {
    Value best;
    for (std::size_t row = 0; row < column.Count(); ++row) {
        if (!column.IsMissing(row)) best = better(best, column.At(row));
    }
    return best;
}

Value average(const ResultColumn& column) {
    Value count = countOf(column);
    // A column without values has no average, and dividing by its count would throw an error about
    // zero.
    return count == Value(std::int64_t{0}) ? Value() : calculate<Division>(sum(column), count);
}

// Ignores case. The null pointer for unknown names lets the parser try moments first, then
// aggregates, and then report the name.
template <class Meaning>
Meaning find(std::initializer_list<std::pair<std::string_view, Meaning>> table, std::string_view name) {
    for (auto& [entry, meaning] : table) {
        if (platform::equalNoCase(entry, name)) return meaning;
    }
    return nullptr;
}

}  // namespace

// "<>" and "<=" stand before "<", with which they begin.
const std::vector<FormulaOperator> formulaOperators = {
    {"Or", 0, either},
    {"And", 1, both},
    {"<>", 2, comparison<true, false, true>},
    {"<=", 2, comparison<true, true, false>},
    {">=", 2, comparison<false, true, true>},
    {"<", 2, comparison<true, false, false>},
    {">", 2, comparison<false, false, true>},
    {"=", 2, comparison<false, true, false>},
    {"&", 3, join},
    {"+", 4, calculate<Addition>},
    {"-", 4, calculate<Subtraction>},
    {"*", 5, calculate<Multiplication>},
    {"/", 5, calculate<Division>},
};

FormulaAggregate formulaAggregate(std::string_view name) {
    return find<FormulaAggregate>({{"Sum", sum},
                                   {"Count", countOf},
                                   {"Min", best<smaller>},
                                   {"Max", best<larger>},
                                   {"Average", average}},
                                  name);
}

FormulaMoment formulaMoment(std::string_view name) {
    auto today = [] {
        // Reads the clock once, so that year, month and day belong together even around midnight.
        DateTime now = presentTime();
        return DateTime{now.year, now.month, now.day};
    };
    auto time = [] {
        DateTime now = presentTime();
        return timeAlone(now.hour, now.minute, now.second);
    };
    return find<FormulaMoment>({{"Now", presentTime}, {"Today", today}, {"Time", time}}, name);
}

Value negated(const Value& value) {
    // As a subtraction from 0, it follows the same rules: missing stays missing, texts are read as
    // numbers, and dates are refused.
    return calculate<Subtraction>(std::int64_t{0}, value);
}

bool isTrue(const Value& value) {
    // Missing has to be ruled out first, since doubleOf can't take it. A text counts by its
    // number, so "0" is false, and one that is no number throws a FormulaError.
    return !isMissing(value) && doubleOf(numberOf(value)) != 0;
}

}  // namespace reporting
