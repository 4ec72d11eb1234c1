#include "reporting/databases/query/comparison.h"

#include <algorithm>
#include <cmath>

#include "reporting/databases/query/query_error.h"

namespace reporting {

namespace {

std::string dateLiteral(const DateTime& moment) {
    // ODBC's own form, which each driver turns into that of its database
    const char* kind = moment.IsTimeAlone() ? "{t '" : moment.HasTime() ? "{ts '" : "{d '";
    return kind + toText(moment) + "'}";
}

bool isNumber(const Value& value) {
    auto* number = std::get_if<double>(&value);
    return !isMissing(value) && (!number || std::isfinite(*number));
}

class Comparison {
public:
    Comparison(const ComparedObject& comparedObject, const std::vector<std::string>& operandValues,
               const DateReader& dateReader)
        : object(comparedObject), values(operandValues), readDate(dateReader) {}

    std::string Equal() const { return values.size() == 1 ? Is(values[0]) : InList(); }
    std::string Different() const { return values.size() == 1 ? IsNot(values[0]) : NotInList(); }
    std::string Greater() const { return Above(Single()); }
    std::string AtLeast() const { return With(">=", Literal(Single())); }
    std::string Less() const { return With("<", Literal(Single())); }
    std::string AtMost() const { return UpTo(Single()); }
    std::string Between() const {
        if (values.size() != 2) Fail("two values");
        if (!IsDay(values[1])) return With("BETWEEN", Range());
        return '(' + With(">=", Literal(values[0])) + " AND " + UpTo(values[1]) + ')';
    }
    std::string NotBetween() const {
        if (values.size() != 2) Fail("two values");
        if (!IsDay(values[1])) return With("NOT BETWEEN", Range());
        return '(' + With("<", Literal(values[0])) + " OR " + Above(values[1]) + ')';
    }
    std::string InList() const { return List("IN", " OR ", &Comparison::Is); }
    std::string NotInList() const { return List("NOT IN", " AND ", &Comparison::IsNot); }
    std::string Pattern(const char* sign) const { return With(sign, TextLiteral(Single())); }

private:
    std::string With(const char* sign, const std::string& literal) const {
        bool isOrder = sign[0] == '<' || sign[0] == '>' || std::string_view(sign).ends_with("BETWEEN");
        if (isOrder && std::string_view(sign) != "<>" && object.dates && !object.dates->IsSortable()) {
            throw QueryError('"' + object.name +
                             "\" can only be compared for equal dates, as the database keeps them as " +
                             object.dates->Text() + ", which has another order.");
        }
        return object.expression + ' ' + sign + ' ' + literal;
    }
    std::string Range() const { return Literal(values[0]) + " AND " + Literal(values[1]); }

    // A day has many moments, and databases keep them in columns of the same type.
    std::string Is(const std::string& value) const {
        if (!IsDay(value)) return With("=", Literal(value));
        return '(' + With(">=", Literal(value)) + " AND " + UpTo(value) + ')';
    }
    std::string IsNot(const std::string& value) const {
        if (!IsDay(value)) return With("<>", Literal(value));
        return '(' + With("<", Literal(value)) + " OR " + Above(value) + ')';
    }
    std::string UpTo(const std::string& value) const {
        return IsDay(value) ? With("<", DateLiteral(dayBehind(*MomentOf(value))))
                            : With("<=", Literal(value));
    }
    std::string Above(const std::string& value) const {
        return IsDay(value) ? With(">=", DateLiteral(dayBehind(*MomentOf(value))))
                            : With(">", Literal(value));
    }

    std::string List(const char* sign, const char* word,
                     std::string (Comparison::*compare)(const std::string&) const) const {
        if (values.empty()) Fail("a value");
        bool hasDays = std::ranges::any_of(values, [&](const std::string& value) { return IsDay(value); });
        std::string text;
        for (const std::string& value : values)
            text += (text.empty() ? ""
                     : hasDays    ? word
                                  : ", ") +
                    (hasDays ? (this->*compare)(value) : Literal(value));
        return hasDays ? '(' + text + ')' : With(sign, '(' + text + ')');
    }

    const std::string& Single() const {
        if (values.size() != 1) Fail(values.empty() ? "a value" : "a single value");
        return values.front();
    }

    std::string TextLiteral(const std::string& text) const {
        std::string literal = "'";
        for (char c : text) literal.append(c == '\'' || (object.isEscaping && c == '\\') ? 2 : 1, c);
        return literal + '\'';
    }

    std::string Literal(const std::string& text) const {
        if (object.type == ValueType::number) {
            Value number = parseNumber(text);
            if (!isNumber(number)) FailWith(text, "is no number");
            // Databases keep more digits than a double has.
            constexpr std::size_t digitsOfDouble = 15;
            bool isPlain = text.find_first_not_of("-0123456789.") == text.npos;
            return isPlain && text.size() > digitsOfDouble ? text : toText(number);
        }
        if (object.type == ValueType::date) {
            std::optional<DateTime> moment = MomentOf(text);
            if (!moment) FailWith(text, "is no date");
            if (object.dates && !IsKeptWhole(*moment))
                FailWith(text, "is more exact than the dates in the database");
            return DateLiteral(*moment);
        }
        return TextLiteral(text);
    }
    bool IsKeptWhole(DateTime moment) const {
        // Texts have 0:00 alone as that of its day, as any other time alone.
        if (object.dates->HasTime()) moment.isMidnightAlone = false;
        return object.dates->Read(object.dates->Write(moment)) == moment;
    }
    std::string DateLiteral(const DateTime& moment) const {
        return object.dates ? TextLiteral(object.dates->Write(moment)) : dateLiteral(moment);
    }

    std::optional<DateTime> MomentOf(const std::string& text) const {
        std::optional<DateTime> moment = parseDateTime(text);
        return moment || !readDate ? moment : readDate(text);
    }
    bool IsDay(const std::string& text) const {
        if (object.type != ValueType::date || (object.dates && !object.dates->HasTime())) return false;
        std::optional<DateTime> moment = MomentOf(text);
        return moment && moment->IsDay() && *moment < DateTime{9999, 12, 31};  // behind which none is
    }

    [[noreturn]] void Fail(const std::string& need) const {
        throw QueryError("The condition on \"" + object.name + "\" needs " + need + '.');
    }
    [[noreturn]] void FailWith(const std::string& text, const std::string& problem) const {
        throw QueryError("In the condition on \"" + object.name + "\", \"" + text + "\" " + problem + '.');
    }

    const ComparedObject& object;
    const std::vector<std::string>& values;
    const DateReader& readDate;
};

}  // namespace

std::string comparisonText(const ComparedObject& object, ConditionOperator comparison,
                           const std::vector<std::string>& values, const DateReader& readDate) {
    Comparison compare(object, values, readDate);
    using enum ConditionOperator;
    switch (comparison) {
        case null:
        case isNull: return object.expression + " IS NULL";
        case isNotNull: return object.expression + " IS NOT NULL";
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
