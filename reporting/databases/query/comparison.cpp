#include "reporting/databases/query/comparison.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "platform/odbc_cell_form.h"
#include "platform/text.h"
#include "reporting/databases/query/query_error.h"
#include "reporting/databases/query/sqlite_values.h"
#include "reporting/databases/text_literal.h"

namespace reporting {

namespace {

constexpr std::size_t digitsOfDouble = 15;

// The fraction as it is written: some databases keep dates as texts.
std::string fractionIn(std::string_view text) {
    std::size_t point = std::min(text.find('.'), text.size());
    std::size_t end = std::min(text.find_first_not_of("0123456789", point + 1), text.size());
    return std::string(text.substr(point, end - point));
}

bool isFinite(const Value& value) {
    auto* number = std::get_if<double>(&value);
    return !number || std::isfinite(*number);
}

class Comparison {
public:
    Comparison(const ComparedObject& comparedObject, const std::vector<std::string>& operandValues,
               const ValueReaders& valueReaders)
        : object(comparedObject),
          // SQLite may keep a date as a number.
          compared(!object.product.hasColumnTypes && object.dates ? "CAST(" + object.expression + " AS TEXT)"
                                                                  : object.expression),
          values(operandValues),
          readers(valueReaders) {}

    std::string Missing() const {
        const std::string missing = object.expression + " IS NULL";
        return MayBeBlank() ? '(' + missing + " OR " + Blank("=") + ')' : missing;
    }
    std::string Present() const { return MayBeBlank() ? Blank("<>") : object.expression + " IS NOT NULL"; }
    std::string Equal() const { return values.size() == 1 ? Is(values[0]) : InList(); }
    std::string Different() const {
        return values.size() == 1 ? WithoutBlank(IsNot(values[0])) : NotInList();
    }
    std::string Greater() const { return Upwards(Above(Single())); }
    std::string AtLeast() const { return Upwards(From(Single())); }
    std::string Less() const { return Downwards(Below(Single())); }
    std::string AtMost() const { return Downwards(UpTo(Single())); }
    std::string Between() const {
        if (values.size() != 2) Fail("two values" + advice());
        if (!RangeOf(values[0]) && !RangeOf(values[1])) return With("BETWEEN", Both());
        return '(' + From(values[0]) + " AND " + UpTo(values[1]) + ')';
    }
    std::string NotBetween() const {
        if (values.size() != 2) Fail("two values" + advice());
        if (!RangeOf(values[0]) && !RangeOf(values[1])) return WithoutBlank(With("NOT BETWEEN", Both()));
        return WithoutBlank('(' + Below(values[0]) + " OR " + Above(values[1]) + ')');
    }
    std::string InList() const { return List("IN", " OR ", &Comparison::Is); }
    std::string NotInList() const { return WithoutBlank(List("NOT IN", " AND ", &Comparison::IsNot)); }
    std::string Pattern(const char* sign) const {
        std::string text(object.product.textForPatterns);
        std::size_t place = text.find('?');
        if (place != text.npos) text.replace(place, 1, compared);
        return With(sign, textLiteral(Single(), object.product), text.empty() ? compared : text);
    }

private:
    // What is read as a missing value, too. Empty: nothing. Databases that nobody knows may take '' for NULL.
    std::string Blank(const std::string& sign) const {
        const DatabaseProduct& product = object.product;
        const bool isKnown = product.id != DatabaseProduct::Id::other;
        if (object.type == ValueType::date && object.dates && product.hasColumnTypes)
            return isKnown ? "CAST(" + object.expression + " AS CHAR(1)) " + sign + " ''" : "";
        const bool isDate = object.type == ValueType::date && !(object.isTimeOfDay && product.hasColumnTypes);
        const std::string value(isDate                             ? product.missingDate
                                : object.type == ValueType::number ? product.missingNumber
                                                                   : "");
        return value.empty() ? "" : object.expression + ' ' + sign + ' ' + value;
    }
    bool MayBeBlank() const { return !Blank("=").empty(); }
    std::string WithoutBlank(const std::string& comparison) const {
        return MayBeBlank() ? '(' + comparison + " AND " + Present() + ')' : comparison;
    }
    // Such a value stands behind all numbers, and before all dates.
    std::string Upwards(const std::string& comparison) const {
        return object.type == ValueType::number ? WithoutBlank(comparison) : comparison;
    }
    std::string Downwards(const std::string& comparison) const {
        return object.type == ValueType::number ? comparison : WithoutBlank(comparison);
    }
    std::string With(const char* sign, const std::string& literal, const std::string& expression) const {
        bool isOrder = sign[0] == '<' || sign[0] == '>' || std::string_view(sign).ends_with("BETWEEN");
        if (isOrder && std::string_view(sign) != "<>" && object.dates && !object.dates->IsSortable()) {
            throw QueryError('"' + object.name +
                             "\" can only be compared for equal dates, as the database keeps them as " +
                             object.dates->Text() + ", which has another order.");
        }
        return expression + ' ' + sign + ' ' + literal;
    }
    std::string With(const char* sign, const std::string& literal) const {
        return With(sign, literal, compared);
    }
    std::string Both() const { return Literal(values[0]) + " AND " + Literal(values[1]); }

    std::string Is(const std::string& value) const {
        if (!ReadAs(value).empty()) return With("IN", '(' + Listed(value) + ')');
        if (!RangeOf(value)) return With("=", Literal(value));
        return '(' + From(value) + " AND " + UpTo(value) + ')';
    }
    std::string IsNot(const std::string& value) const {
        if (!ReadAs(value).empty()) return With("NOT IN", '(' + Listed(value) + ')');
        if (!RangeOf(value)) return With("<>", Literal(value));
        return '(' + Below(value) + " OR " + Above(value) + ')';
    }
    // Some values stand for a range: a day for its moments.
    std::string From(const std::string& value) const {
        std::optional<ValueRange> range = RangeOf(value);
        return range ? With(">=", range->from, range->expression) : With(">=", Literal(value));
    }
    std::string Below(const std::string& value) const {
        std::optional<ValueRange> range = RangeOf(value);
        return range ? With("<", range->from, range->expression) : With("<", Literal(value));
    }
    std::string UpTo(const std::string& value) const {
        std::optional<ValueRange> range = RangeOf(value);
        return range ? With("<", range->behind, range->expression) : With("<=", Literal(value));
    }
    std::string Above(const std::string& value) const {
        std::optional<ValueRange> range = RangeOf(value);
        return range ? With(">=", range->behind, range->expression) : With(">", Literal(value));
    }

    std::string List(const char* sign, const std::string& word,
                     std::string (Comparison::*compare)(const std::string&) const) const {
        if (values.empty()) Fail("a value");
        std::string text;
        if (std::ranges::none_of(values,
                                 [&](const std::string& value) { return RangeOf(value).has_value(); })) {
            for (const std::string& value : values) text += (text.empty() ? "" : ", ") + Listed(value);
            return With(sign, '(' + text + ')');
        }
        constexpr std::size_t mostInRow = 500;  // SQLite refuses a thousand
        for (std::size_t i = 0; i < values.size(); ++i) {
            if (i > 0) text += i % mostInRow == 0 ? ')' + word + '(' : word;
            text += (this->*compare)(values[i]);
        }
        text = '(' + text + ')';
        return values.size() > mostInRow ? '(' + text + ')' : text;
    }

    // What else is read as this text. Bytes that are no text are read as their digits, from SQLite as
    // X'4142'. It also has texts in code page 1252, and numbers where its columns promise texts. Empty:
    // nothing.
    std::string ReadAs(std::string_view text) const {
        if (object.type != ValueType::text || text.empty()) return "";
        if (object.product.hasColumnTypes) return object.areBytes ? Bytes(text) : "";
        if (text.size() > 2 && text.starts_with("X'") && text.ends_with('\''))
            return Bytes(text.substr(2, text.size() - 3));
        const bool isPlain =
            std::ranges::all_of(text, [](char c) { return static_cast<signed char>(c) >= 0; });
        if (!isPlain && platform::fitsEngine(text))
            return "CAST(" + Bytes(platform::digitsOfBytes(platform::fromUtf8(text))) + " AS TEXT)";
        std::string_view plain = text.ends_with(".0") ? text.substr(0, text.size() - 2) : text;
        const Value number = parseNumber(text);
        return !isMissing(number) && isFinite(number) && toText(number) == plain ? std::string(text) : "";
    }
    static std::string Bytes(std::string_view digits) {
        bool areDigits =
            digits.size() % 2 == 0 && digits.find_first_not_of("0123456789abcdefABCDEF") == digits.npos;
        return areDigits ? "X'" + std::string(digits) + '\'' : "";
    }
    std::string Listed(const std::string& value) const {
        const std::string other = ReadAs(value);
        return Literal(value) + (other.empty() ? "" : ", " + other);
    }

    const std::string& Single() const {
        if (values.size() != 1) Fail(values.empty() ? "a value" : "a single value" + advice());
        return values.front();
    }
    static std::string advice() {
        return ". \";\", \"|\" and tabs stand between values; \"matches pattern\" finds one that has them, "
               "with "
               "_ in their places";
    }

    std::string Literal(const std::string& text) const {
        if (object.type == ValueType::number) {
            Value number = NumberIn(text);
            if (!isFinite(number)) return std::string(EndlessNumber(std::get<double>(number)));
            const double* exact = object.isSingle ? std::get_if<double>(&number) : nullptr;
            if (exact && std::abs(*exact) <= std::numeric_limits<float>::max())
                return toText(double{static_cast<float>(*exact)});
            // Databases keep more digits than a double has.
            bool isPlain = text.find_first_not_of("-0123456789.") == text.npos;
            return isPlain && text.size() > digitsOfDouble ? text : toText(number);
        }
        return object.type != ValueType::date || IsKeptAsText(text) ? textLiteral(text, object.product)
                                                                    : DateLiteral(MomentIn(text));
    }
    std::string_view EndlessNumber(double number) const {
        return object.product.endlessNumbers[std::isnan(number) ? 2 : number < 0];
    }
    std::string DateLiteral(const Moment& moment) const {
        return object.dates ? textLiteral(object.dates->Write(moment.time), object.product)
                            : moment.Literal();
    }

    Value NumberIn(const std::string& text) const {
        Value number = parseNumber(text);
        if (isMissing(number) && readers.number) {
            if (std::optional<double> read = readers.number(text)) number = numberValue(*read);
        }
        if (isMissing(number)) FailWith(text, "is no number");
        if (!isFinite(number) && EndlessNumber(std::get<double>(number)).empty())
            FailWith(text, "is no number that the database can compare with");
        return number;
    }
    Moment MomentIn(const std::string& text) const {
        std::optional<DateTime> time = parseDateTime(text);
        Moment moment{time.value_or(DateTime()), time ? fractionIn(text) : ""};
        if (!time && readers.date) time = readers.date(text, object);
        if (!time) FailWith(text, "is no date");
        bool hasClock = !moment.fraction.empty() || (parseDateTime(text) && text.find(':') != text.npos);
        moment.time = *time;
        moment.isDay = time->IsDay() && !hasClock;
        if (object.dates && (!moment.fraction.empty() || !IsKeptWhole(*time)))
            FailWith(text, "is more exact than the dates in the database");
        return moment;
    }
    bool IsKeptWhole(DateTime time) const {
        // Texts have 0:00 alone as that of its day, as any other time alone.
        if (object.dates->HasTime()) time.isMidnightAlone = false;
        return object.dates->Read(object.dates->Write(time)) == time;
    }

    std::optional<ValueRange> RangeOf(const std::string& value) const {
        if (object.type == ValueType::date) return DayOf(value);
        if (object.type != ValueType::number || object.product.hasColumnTypes) return std::nullopt;
        Value number = NumberIn(value);
        // 1.23456789012346e+15 has lost digits, though it is whole.
        const auto* whole = std::get_if<std::int64_t>(&number);
        if (whole && value.find_first_of("eE") != value.npos) number = static_cast<double>(*whole);
        return isFinite(number) ? numbersWrittenAs(number, compared) : std::nullopt;
    }
    // As what is beyond the calendar, and what has a time zone where the database knows of them or keeps
    // texts.
    bool IsKeptAsText(const std::string& value) const {
        const bool knowsZones =
            !object.product.hasColumnTypes || object.product.id == DatabaseProduct::Id::postgres;
        return !object.dates && (sideOfCalendar(value) != 0 || (knowsZones && isOfOtherZone(value)));
    }
    // A day has many moments, and databases keep them in columns of the same type.
    std::optional<ValueRange> DayOf(const std::string& value) const {
        if (IsKeptAsText(value) || (object.dates && !object.dates->HasTime())) return std::nullopt;
        Moment day = MomentIn(value);
        if (!day.isDay) {
            bool areTexts = !object.product.hasColumnTypes && !object.dates;
            const bool hasZone = value.ends_with('Z') || value.ends_with("+00:00");
            return areTexts ? std::optional(keptMoments(day, hasZone ? withZonesBehind(compared) : compared))
                            : std::nullopt;
        }
        bool isLast = !(day.time < DateTime{9999, 12, 31});  // behind which none is
        if (isLast) return std::nullopt;
        return ValueRange{DateLiteral(day), DateLiteral({dayBehind(day.time), "", true}), compared};
    }

    [[noreturn]] void Fail(const std::string& need) const {
        throw QueryError("The condition on \"" + object.name + "\" needs " + need + '.');
    }
    [[noreturn]] void FailWith(const std::string& text, const std::string& problem) const {
        throw QueryError("In the condition on \"" + object.name + "\", \"" + shownValue(text) + "\" " +
                         problem + '.');
    }

    const ComparedObject& object;
    const std::string compared;
    const std::vector<std::string>& values;
    const ValueReaders& readers;
};

}  // namespace

bool takesList(ConditionOperator comparison, ValueType type) {
    using enum ConditionOperator;
    constexpr ConditionOperator withLists[] = {between, notBetween, inList, notInList, both, except};
    return type != ValueType::text || std::ranges::find(withLists, comparison) != std::end(withLists);
}

std::string comparisonText(const ComparedObject& object, ConditionOperator comparison,
                           const std::vector<std::string>& values, const ValueReaders& readers) {
    Comparison compare(object, values, readers);
    using enum ConditionOperator;
    switch (comparison) {
        case null:
        case isNull: return compare.Missing();
        case isNotNull: return compare.Present();
        case equalTo: return compare.Equal();
        case differentFrom: return compare.Different();
        case greaterThan: return compare.Greater();
        case greaterThanOrEqualTo: return compare.AtLeast();
        case lessThan: return compare.Less();
        case lessThanOrEqualTo: return compare.AtMost();
        case between: return compare.Between();
        case notBetween: return compare.NotBetween();
        case both:
        case except:
        case inList: return compare.InList();
        case notInList: return compare.NotInList();
        case matchesPattern: return compare.Pattern("LIKE");
        case differentFromPattern: return compare.Pattern("NOT LIKE");
        case none: break;
    }
    throw QueryError("The condition on \"" + object.name + "\" has no operator.");
}

}  // namespace reporting
