/*
 * Writes one condition of a query as SQL text. comparisonText picks a method of Comparison by the
 * operator; this reads the values by the object's type and turns each into a Compared, which holds
 * the left side and a literal or a range of literals. Compared then writes the operator, so a day
 * or a second works with each of them. Much of the code serves databases without column types,
 * where one column can mix numbers and texts. Values that can't be read, or too few or too many of
 * them, end in a QueryError.
 */
#include "reporting/databases/query/comparison.h"

#include <algorithm>
#include <chrono>
#include <cmath>

#include "reporting/databases/query/query_error.h"

namespace reporting {

namespace {

// An expression with the value or range that it is compared with. A range contains `from`, but not `end`.
struct Compared {
    // All three are finished SQL, with literals already quoted. An empty end marks a single value,
    // and each method below chooses its operator by that.
    std::string expression, from, end{};

    std::string Is() const {
        return end.empty() ? expression + " = " + from : '(' + AtLeast() + " AND " + AtMost() + ')';
    }
    std::string IsNot() const {
        return end.empty() ? expression + " <> " + from : '(' + Less() + " OR " + Greater() + ')';
    }
    std::string Less() const { return expression + " < " + from; }
    std::string AtLeast() const { return expression + " >= " + from; }
    // For the day 2023-09-01 the range ends at 2023-09-02, so "at most" becomes "< 2023-09-02" and
    // still includes the evening of the first. Greater starts at that same end.
    std::string AtMost() const { return expression + (end.empty() ? " <= " + from : " < " + end); }
    std::string Greater() const { return expression + (end.empty() ? " > " + from : " >= " + end); }
};

// The SQL of a condition, by its operator. With gives the value or range that equality compares, InOrder that
// for "less" and "greater". It refuses dates that the database keeps as texts in another order.
class Comparison {
public:
    Comparison(const ComparedObject& comparedObject, const std::vector<std::string>& operandValues,
               const ValueReaders& valueReaders)
        : object(comparedObject), values(operandValues), readers(valueReaders) {}

    std::string IsMissing() const { return Present() + " IS NULL"; }
    std::string IsPresent() const { return Present() + " IS NOT NULL"; }
    // values[0] exists here, as IsList is true for an empty list, which List then refuses.
    std::string Equal() const { return IsList() ? InList() : With(values[0]).Is(); }
    std::string Different() const { return IsList() ? NotInList() : With(values[0]).IsNot(); }
    std::string Greater() const { return InOrder(Single()).Greater(); }
    std::string AtLeast() const { return InOrder(Single()).AtLeast(); }
    std::string Less() const { return InOrder(Single()).Less(); }
    std::string AtMost() const { return InOrder(Single()).AtMost(); }
    std::string Between() const {
        RequireTwo();
        // From September 1 to 3, this gives ">= September 1 AND < September 4" where days are
        // ranges. The bounds are taken in the order given.
        return '(' + InOrder(values[0]).AtLeast() + " AND " + InOrder(values[1]).AtMost() + ')';
    }
    std::string NotBetween() const {
        RequireTwo();
        return '(' + InOrder(values[0]).Less() + " OR " + InOrder(values[1]).Greater() + ')';
    }
    std::string InList() const { return List("IN", " OR ", &Compared::Is); }
    std::string NotInList() const { return List("NOT IN", " AND ", &Compared::IsNot); }
    // SQLite sorts texts such as "n/a" behind all numbers of a column.
    std::string WithoutTexts(const std::string& condition) const {
        if (!IsColumnOfNumbers()) return condition;
        return '(' + condition + " AND typeof(" + object.expression + ") <> 'text')";
    }
    // The product may wrap the expression for LIKE, with "?" as its place. An empty wrapper leaves
    // it as it is. The pattern becomes a text literal whatever the object's type.
    std::string Pattern(const char* sqlOperator) const {
        std::string text(object.product.likeOperand);
        const std::size_t position = text.find('?');
        if (position != text.npos) text.replace(position, 1, object.expression);
        return (text.empty() ? object.expression : text) + ' ' + sqlOperator + ' ' +
               textLiteral(Single(), object.product);
    }

private:
    // SQLite has no types for columns: each value has its own. Imported tables may have digits as texts for
    // numbers, and empty texts for missing numbers and dates.
    bool IsTyped() const { return object.product.hasColumnTypes; }
    bool IsColumnOfNumbers() const {
        return !IsTyped() && object.type == ValueType::number && object.column == ColumnType::number;
    }
    std::string Present() const {
        // An empty text stays a value for text objects, but counts as missing for numbers and
        // dates.
        if (IsTyped() || object.type == ValueType::text) return object.expression;
        return "NULLIF(" + object.expression + ", '')";
    }
    // SQLite's CAST makes 0 of "n/a" and 1 of "1,234". So in a column of texts, only those that equal their
    // number count. An index can find the values of a column of numbers, which is compared as it is.
    std::string NumberExpression() const {
        const std::string& value = object.expression;
        if (IsTyped() || IsColumnOfNumbers()) return value;
        // Present comes first, since SQLite's CAST would make 0 of an empty text.
        if (!object.column) return "CAST(" + Present() + " AS NUMERIC)";
        // The text "12" equals its number 12 and gives 12, as "+ 0" makes a number of it. "n/a"
        // doesn't equal 0, and without an ELSE the CASE gives NULL, which no comparison accepts.
        return "CASE CAST(" + value + " AS NUMERIC) WHEN " + value + " THEN " + value + " + 0 END";
    }

    std::string List(const char* sqlOperator, const char* word,
                     std::string (Compared::*compare)() const) const {
        // Must come before all[0] is used, and keeps "IN ()" out of the SQL.
        if (values.empty()) Fail("a value");
        std::vector<Compared> all;
        for (const std::string& value : values) all.push_back(With(value));
        // IN needs one left side and plain values: 3 and 5 give "x IN (3, 5)". Ranges, or dates
        // that need different functions on the left, become comparisons joined by the given word,
        // such as "(… OR …)".
        const bool areSingle = std::ranges::all_of(
            all, [&](const Compared& one) { return one.end.empty() && one.expression == all[0].expression; });
        std::string text;
        for (const Compared& one : all) {
            if (!text.empty()) text += areSingle ? ", " : word;
            text += areSingle ? one.from : (one.*compare)();
        }
        return areSingle ? all[0].expression + ' ' + sqlOperator + " (" + text + ')' : '(' + text + ')';
    }

    Compared With(const std::string& value) const {
        if (object.type == ValueType::number) return {NumberExpression(), Number(value)};
        if (object.type == ValueType::date) return Date(value);
        // For 100 this may hold two literals, "'100', 100", which fit only inside IN. That is why
        // IsList sends such a single value through List.
        return {object.expression, Quoted(value) + (IsAlsoNumber(value) ? ", " + value : "")};
    }
    Compared InOrder(const std::string& value) const {
        if (object.type == ValueType::text) return {object.expression, TextInOrder(value)};
        // Written day first, 02/01/2023 sorts before 03/12/2022, although it is later. Equality
        // needs no order, so With doesn't ask for this.
        if (object.type == ValueType::date && object.dates && !object.dates->IsSortable())
            throw QueryError('"' + object.name +
                             "\" can only be compared for equal dates, as the database keeps them as " +
                             object.dates->Text() + ", which has another order.");
        return With(value);
    }

    // A text that passes can go into SQL without quotes, so it must be readable as a number and
    // consist only of digits, "-" and ".". The form 1e5 doesn't pass.
    static bool isPlainNumber(const std::string& text) {
        return !isMissing(parseNumber(text)) && text.find_first_not_of("-0123456789.") == text.npos;
    }

    // Columns of SQLite without a type may hold 100 as a text or as a number, which SQLite treats as
    // different.
    bool IsAlsoNumber(const std::string& text) const {
        // The text must come back unchanged from its number. "007" doesn't, so it is compared only
        // as a text.
        return !IsTyped() && object.type == ValueType::text && isPlainNumber(text) &&
               toText(parseNumber(text)) == text;
    }
    bool IsList() const { return values.size() != 1 || IsAlsoNumber(values[0]); }
    // SQLite sorts all numbers before texts.
    std::string TextInOrder(const std::string& text) const {
        // Compares each value with its own kind: for 100, texts are compared with '100' and other
        // values with 100.
        if (IsTyped() || !isPlainNumber(text)) return Quoted(text);
        return "CASE typeof(" + object.expression + ") WHEN 'text' THEN " + Quoted(text) + " ELSE " + text +
               " END";
    }

    // Plain numbers keep their text, as databases have more digits than a double.
    std::string Number(const std::string& text) const {
        if (isPlainNumber(text)) return text;
        Value number = parseNumber(text);
        // The user's notation is tried only when the standard one fails, so it can't change the
        // meaning of a text that both can read.
        if (isMissing(number) && readers.number)
            if (std::optional<double> read = readers.number(text)) number = *read;
        const auto* fractional = std::get_if<double>(&number);
        // Infinity and NaN are refused too, since they have no numeric literal.
        if (isMissing(number) || (fractional && !std::isfinite(*fractional))) FailWith(text, "is no number");
        return toText(number);
    }

    Compared Date(const std::string& text) const {
        std::optional<DateTime> read = parseDateTime(text);
        // A typed clock makes a moment even of midnight: "2023-09-01 00:00" means that time, while
        // "2023-09-01" means the whole day.
        const bool hasClock = read && text.find(':') != text.npos;
        if (!read && readers.date) read = readers.date(text);
        if (!read) FailWith(text, "is no date");
        const bool isDay = read->IsDay() && !hasClock;
        if (object.dates) return Kept(*read, isDay, text);
        // A time with another zone goes to the database as typed, as a single value without a
        // range.
        if (IsTyped())
            return isOfOtherZone(text) ? Compared{object.expression, Quoted(text)} : MomentsOf(*read, isDay);
        // SQLite's functions read the texts that it keeps for dates.
        std::string function = isDay ? "date(" : "datetime(";
        if (read->IsTimeAlone()) function = "time(";
        return {function + object.expression + ')', function + Quoted(hasClock ? text : toText(*read)) + ')'};
    }
    Compared MomentsOf(const DateTime& moment, bool isDay) const {
        using namespace std::chrono;
        auto literal = [&](const DateTime& time) {  // ODBC's escape sequences, which each driver knows
            const char* kind = isDay ? "{d '" : "{ts '";
            if (time.IsTimeAlone()) kind = "{t '";
            // A moment at midnight needs its clock written out. This also happens to the end of
            // 23:59:59, which is 00:00:00 of the next day.
            return kind + exactText(time) + (time.IsDay() && !isDay ? " 00:00:00'}" : "'}");
        };
        constexpr int lastYear = 9999;
        const DateTime end = later(moment, isDay ? seconds(24h) : 1s);
        // These have no range: a time without a date, a moment with microseconds, which is exact
        // already, and the end of the year 9999, as the next year has five digits.
        const bool isSingle = moment.IsTimeAlone() || moment.microsecond || end.year > lastYear;
        return {object.expression, literal(moment), isSingle ? "" : literal(end)};
    }
    // For dates that the database keeps as texts.
    Compared Kept(DateTime moment, bool isDay, const std::string& text) const {
        if (object.dates->HasTime()) moment.isMidnightAlone = false;  // midnight is written like other times
        const std::string kept = object.dates->Write(moment);
        // Writing and reading back must lose nothing. A pattern with only a date drops 10:30, and
        // without this check the condition would silently match the whole day.
        if (object.dates->Read(kept) != moment)
            FailWith(text, "is more exact than the dates in the database");
        const bool isRange = isDay && object.dates->HasTime();
        // Without column types, a date such as 20230901 may be stored as a number, which would
        // never equal the quoted text. The CAST makes both sides texts.
        return {IsTyped() ? object.expression : "CAST(" + Present() + " AS TEXT)", Quoted(kept),
                isRange ? Quoted(object.dates->Write(later(moment, std::chrono::hours(24)))) : ""};
    }
    std::string Quoted(const std::string& text) const { return textLiteral(text, object.product); }

    static std::string advice() {
        return ". \";\", \"|\" and tabs stand between values; \"matches pattern\" finds one that has them, "
               "with _ in their places";
    }
    const std::string& Single() const {
        if (values.size() != 1) Fail(values.empty() ? "a value" : "a single value" + advice());
        return values.front();
    }
    void RequireTwo() const {
        if (values.size() != 2) Fail("two values" + advice());
    }
    [[noreturn]] void Fail(const std::string& need) const {
        throw QueryError("The condition on \"" + object.name + "\" needs " + need + '.');
    }
    [[noreturn]] void FailWith(const std::string& text, const std::string& problem) const {
        throw QueryError("In the condition on \"" + object.name + "\", \"" + shownValue(text) + "\" " +
                         problem + '.');
    }

    // References, not copies: the object, values and readers must outlive the Comparison, which
    // exists only during a call of comparisonText.
    const ComparedObject& object;
    const std::vector<std::string>& values;
    const ValueReaders& readers;
};

}  // namespace

bool takesList(ConditionOperator comparison, ValueType type) {
    using enum ConditionOperator;
    constexpr ConditionOperator withLists[] = {between, notBetween, inList, notInList, both, except};
    // For a text object, "a;b" with equalTo is thus one value, but with inList it is two. Numbers
    // and dates take lists with each operator.
    return type != ValueType::text || std::ranges::find(withLists, comparison) != std::end(withLists);
}

std::string comparisonText(const ComparedObject& object, ConditionOperator comparison,
                           const std::vector<std::string>& values, const ValueReaders& readers) {
    Comparison compare(object, values, readers);
    using enum ConditionOperator;
    switch (comparison) {
        case null:
        case isNull: return compare.IsMissing();
        case isNotNull: return compare.IsPresent();
        case equalTo: return compare.Equal();
        // The operators that a text in a column of numbers could meet pass through WithoutTexts:
        // "n/a" differs from 5 and sorts above it. "Less", "at most" and "between" have an upper
        // bound that already keeps texts out.
        case differentFrom: return compare.WithoutTexts(compare.Different());
        case greaterThan: return compare.WithoutTexts(compare.Greater());
        case greaterThanOrEqualTo: return compare.WithoutTexts(compare.AtLeast());
        case lessThan: return compare.Less();
        case lessThanOrEqualTo: return compare.AtMost();
        case between: return compare.Between();
        case notBetween: return compare.WithoutTexts(compare.NotBetween());
        case both:
        case except:
        case inList: return compare.InList();
        case notInList: return compare.WithoutTexts(compare.NotInList());
        case matchesPattern: return compare.Pattern("LIKE");
        case differentFromPattern: return compare.Pattern("NOT LIKE");
        case none: break;
    }
    // Reached for none, which leaves the switch without a return.
    throw QueryError("The condition on \"" + object.name + "\" has no operator.");
}

}  // namespace reporting
