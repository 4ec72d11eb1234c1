#include "reporting/databases/query/comparison.h"

#include <cmath>

#include "reporting/databases/query/query_error.h"

namespace mavik {

namespace {

std::string DateLiteral(const DateTime& moment) {
    // ODBC's own form, which each driver turns into that of its database
    const char* kind = moment.IsTimeAlone() ? "{t '" : moment.HasTime() ? "{ts '" : "{d '";
    return kind + toText(moment) + "'}";
}

bool IsNumber(const Value& value) {
    auto* number = std::get_if<double>(&value);
    return !isMissing(value) && (!number || std::isfinite(*number));
}

class Comparison {
public:
    Comparison(const ComparedObject& comparedObject, const std::vector<std::string>& operandValues,
               const DateReader& dateReader)
        : object(comparedObject), values(operandValues), readDate(dateReader) {}

    std::string With(const char* sign) const {
        return object.expression + ' ' + sign + ' ' + Literal(Single());
    }
    std::string Pattern(const char* sign) const {
        return object.expression + ' ' + sign + ' ' + TextLiteral(Single());
    }
    std::string Range(const char* sign) const {
        if (values.size() != 2) Fail("two values");
        return object.expression + ' ' + sign + ' ' + Literal(values[0]) + " AND " + Literal(values[1]);
    }
    std::string List(const char* sign) const {
        if (values.empty()) Fail("a value");
        std::string text;
        for (const std::string& value : values) text += (text.empty() ? "" : ", ") + Literal(value);
        return object.expression + ' ' + sign + " (" + text + ')';
    }

private:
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
            if (!IsNumber(number)) FailWith(text, "is no number");
            return toText(number);
        }
        if (object.type == ValueType::date) {
            std::optional<DateTime> moment = parseDateTime(text);
            if (!moment && readDate) moment = readDate(text);
            if (!moment) FailWith(text, "is no date");
            return DateLiteral(*moment);
        }
        return TextLiteral(text);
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
        case equalTo: return values.size() > 1 ? compare.List("IN") : compare.With("=");
        case differentFrom: return values.size() > 1 ? compare.List("NOT IN") : compare.With("<>");
        case greaterThan: return compare.With(">");
        case greaterThanOrEqualTo: return compare.With(">=");
        case lessThan: return compare.With("<");
        case lessThanOrEqualTo: return compare.With("<=");
        case between: return compare.Range("BETWEEN");
        case notBetween: return compare.Range("NOT BETWEEN");
        case both:
        case except:
        case inList: return compare.List("IN");
        case notInList: return compare.List("NOT IN");
        case matchesPattern: return compare.Pattern("LIKE");
        case differentFromPattern: return compare.Pattern("NOT LIKE");
        case none: break;
    }
    throw QueryError("The condition on \"" + object.name + "\" has no operator.");
}

}  // namespace mavik
