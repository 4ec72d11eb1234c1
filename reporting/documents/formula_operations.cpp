#include "reporting/documents/formula_operations.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <optional>
#include <string>
#include <utility>

#include "platform/letter_case.h"
#include "reporting/documents/formula_error.h"

namespace reporting {

namespace {

// Missing: the value is missing itself.
Value numberOf(const Value& value) {
    if (auto* truth = std::get_if<bool>(&value)) return std::int64_t{*truth ? -1 : 0};
    if (std::holds_alternative<DateTime>(value)) throw FormulaError("A date can't be used as a number.");
    auto* text = std::get_if<std::string>(&value);
    if (!text) return value;
    Value number = parseNumber(*text);
    if (isMissing(number)) throw FormulaError("\"" + *text + "\" is no number.");
    return number;
}

double doubleOf(const Value& number) {
    auto* whole = std::get_if<std::int64_t>(&number);
    return whole ? static_cast<double>(*whole) : std::get<double>(number);
}

constexpr double mostExact = 9007199254740992;  // whole numbers up to it are exact as doubles

// Two numbers as whole ones of the same decimal unit: 1.5 and 0.25 are 150 and 25 hundredths. Users and
// databases write decimal numbers, which doubles only come near to: 0.1+0.2 would be more than 0.3.
struct InSameUnit {
    InSameUnit(double one, double other)
        : perOne(std::pow(10, std::max(DecimalsOf(one), DecimalsOf(other)))),
          a(std::round(one * perOne)),
          b(std::round(other * perOne)) {}

    bool IsExact() const { return std::abs(a) < mostExact && std::abs(b) < mostExact; }

    double perOne;  // units
    double a, b;

private:
    static int DecimalsOf(double number) {
        constexpr int tooMany = 100;
        std::string text = toText(number);
        if (text.find('e') != text.npos) return tooMany;
        std::size_t point = text.find('.');
        return point == text.npos ? 0 : static_cast<int>(text.size() - point - 1);
    }
};

// What each kind does with whole numbers, for as long as the result fits, and with any others.
struct Addition {
    static bool Whole(std::int64_t a, std::int64_t b, std::int64_t& sum) {
        return !__builtin_add_overflow(a, b, &sum);
    }
    static double Any(double a, double b) {
        InSameUnit units(a, b);
        return units.IsExact() ? (units.a + units.b) / units.perOne : a + b;
    }
};
struct Subtraction {
    static bool Whole(std::int64_t a, std::int64_t b, std::int64_t& rest) {
        return !__builtin_sub_overflow(a, b, &rest);
    }
    static double Any(double a, double b) { return Addition::Any(a, -b); }
};
struct Multiplication {
    static bool Whole(std::int64_t a, std::int64_t b, std::int64_t& product) {
        return !__builtin_mul_overflow(a, b, &product);
    }
    static double Any(double a, double b) {
        InSameUnit units(a, b);
        bool isExact = std::abs(units.a * units.b) < mostExact;
        return isExact ? units.a * units.b / (units.perOne * units.perOne) : a * b;
    }
};
struct Division {
    static bool Whole(std::int64_t, std::int64_t, std::int64_t&) { return false; }
    static double Any(double a, double b) {
        if (b == 0) throw FormulaError("Division by zero.");
        InSameUnit units(a, b);
        return units.IsExact() ? units.a / units.b : a / b;
    }
};

template <class Kind>
Value calculate(const Value& left, const Value& right) {
    Value a = numberOf(left), b = numberOf(right);
    if (isMissing(a) || isMissing(b)) return {};
    auto *wholeA = std::get_if<std::int64_t>(&a), *wholeB = std::get_if<std::int64_t>(&b);
    std::int64_t result;
    if (wholeA && wholeB && Kind::Whole(*wholeA, *wholeB, result)) return result;
    return numberValue(Kind::Any(doubleOf(a), doubleOf(b)));
}

Value join(const Value& left, const Value& right) {
    return toText(left) + toText(right);
}

// -1, 0 or 1; dates and texts only compare with their like.
int compare(const Value& left, const Value& right) {
    auto sign = [](auto order) { return order < 0 ? -1 : order > 0 ? 1 : 0; };
    auto *dateA = std::get_if<DateTime>(&left), *dateB = std::get_if<DateTime>(&right);
    if (dateA && dateB) return sign(*dateA <=> *dateB);
    if (dateA || dateB) {
        auto* text = std::get_if<std::string>(dateA ? &right : &left);
        std::optional<DateTime> date = text ? parseDateTime(*text) : std::nullopt;
        if (!date)
            throw FormulaError("A date can only be compared with another one, such as \"2023-01-09\".");
        return dateA ? sign(*dateA <=> *date) : sign(*date <=> *dateB);
    }
    auto *textA = std::get_if<std::string>(&left), *textB = std::get_if<std::string>(&right);
    if (textA && textB) return sign(textA->compare(*textB));
    Value a = numberOf(left), b = numberOf(right);
    auto *wholeA = std::get_if<std::int64_t>(&a), *wholeB = std::get_if<std::int64_t>(&b);
    if (wholeA && wholeB) return sign(*wholeA <=> *wholeB);
    return doubleOf(a) < doubleOf(b) ? -1 : doubleOf(a) > doubleOf(b);
}

template <bool ifLess, bool ifEqual, bool ifGreater>
Value comparison(const Value& left, const Value& right) {
    if (isMissing(left) || isMissing(right)) return {};
    int order = compare(left, right);
    return order < 0 ? ifLess : order > 0 ? ifGreater : ifEqual;
}

Value both(const Value& left, const Value& right) {
    return isTrue(left) && isTrue(right);
}
Value either(const Value& left, const Value& right) {
    return isTrue(left) || isTrue(right);
}

Value smaller(const Value& best, const Value& value) {
    return isMissing(best) || compare(value, best) < 0 ? value : best;
}
Value larger(const Value& best, const Value& value) {
    return isMissing(best) || compare(value, best) > 0 ? value : best;
}

Value sum(const ResultColumn& column) {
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
    return count == Value(std::int64_t{0}) ? Value() : calculate<Division>(sum(column), count);
}

template <class Meaning>
Meaning find(std::initializer_list<std::pair<std::string_view, Meaning>> table, std::string_view name) {
    for (auto& [entry, meaning] : table) {
        if (platform::equalNoCase(entry, name)) return meaning;
    }
    return nullptr;
}

}  // namespace

// Longer signs stand before those that they begin with.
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
    return calculate<Subtraction>(std::int64_t{0}, value);
}

bool isTrue(const Value& value) {
    return !isMissing(value) && doubleOf(numberOf(value)) != 0;
}

}  // namespace reporting
