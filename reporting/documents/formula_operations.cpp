#include "reporting/documents/formula_operations.h"

#include <initializer_list>
#include <optional>
#include <string>
#include <utility>

#include "platform/letter_case.h"
#include "reporting/documents/formula_error.h"

namespace mavik {

namespace {

// Missing: the value is missing itself.
Value NumberOf(const Value& value) {
    if (auto* truth = std::get_if<bool>(&value)) return std::int64_t{*truth ? -1 : 0};
    if (std::holds_alternative<DateTime>(value)) throw FormulaError("A date can't be used as a number.");
    auto* text = std::get_if<std::string>(&value);
    if (!text) return value;
    Value number = parseNumber(*text);
    if (isMissing(number)) throw FormulaError("\"" + *text + "\" is no number.");
    return number;
}

double DoubleOf(const Value& number) {
    auto* whole = std::get_if<std::int64_t>(&number);
    return whole ? static_cast<double>(*whole) : std::get<double>(number);
}

// What each kind does with whole numbers, for as long as the result fits, and with any others.
struct Addition {
    static bool Whole(std::int64_t a, std::int64_t b, std::int64_t& sum) {
        return !__builtin_add_overflow(a, b, &sum);
    }
    static double Any(double a, double b) { return a + b; }
};
struct Subtraction {
    static bool Whole(std::int64_t a, std::int64_t b, std::int64_t& rest) {
        return !__builtin_sub_overflow(a, b, &rest);
    }
    static double Any(double a, double b) { return a - b; }
};
struct Multiplication {
    static bool Whole(std::int64_t a, std::int64_t b, std::int64_t& product) {
        return !__builtin_mul_overflow(a, b, &product);
    }
    static double Any(double a, double b) { return a * b; }
};
struct Division {
    static bool Whole(std::int64_t, std::int64_t, std::int64_t&) { return false; }
    static double Any(double a, double b) {
        if (b == 0) throw FormulaError("Division by zero.");
        return a / b;
    }
};

template <class Kind>
Value Calculate(const Value& left, const Value& right) {
    Value a = NumberOf(left), b = NumberOf(right);
    if (isMissing(a) || isMissing(b)) return {};
    auto *wholeA = std::get_if<std::int64_t>(&a), *wholeB = std::get_if<std::int64_t>(&b);
    std::int64_t result;
    if (wholeA && wholeB && Kind::Whole(*wholeA, *wholeB, result)) return result;
    return numberValue(Kind::Any(DoubleOf(a), DoubleOf(b)));
}

Value Join(const Value& left, const Value& right) {
    return toText(left) + toText(right);
}

// -1, 0 or 1; dates and texts only compare with their like.
int Compare(const Value& left, const Value& right) {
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
    Value a = NumberOf(left), b = NumberOf(right);
    auto *wholeA = std::get_if<std::int64_t>(&a), *wholeB = std::get_if<std::int64_t>(&b);
    if (wholeA && wholeB) return sign(*wholeA <=> *wholeB);
    return DoubleOf(a) < DoubleOf(b) ? -1 : DoubleOf(a) > DoubleOf(b);
}

template <bool ifLess, bool ifEqual, bool ifGreater>
Value Comparison(const Value& left, const Value& right) {
    if (isMissing(left) || isMissing(right)) return {};
    int order = Compare(left, right);
    return order < 0 ? ifLess : order > 0 ? ifGreater : ifEqual;
}

Value Smaller(const Value& best, const Value& value) {
    return isMissing(best) || Compare(value, best) < 0 ? value : best;
}
Value Larger(const Value& best, const Value& value) {
    return isMissing(best) || Compare(value, best) > 0 ? value : best;
}

Value Sum(const ResultColumn& column) {
    Value sum = std::int64_t{0};
    for (std::size_t row = 0; row < column.Count(); ++row) {
        if (!column.IsMissing(row)) sum = Calculate<Addition>(sum, column.At(row));
    }
    return sum;
}

Value Count(const ResultColumn& column) {
    std::int64_t count = 0;
    for (std::size_t row = 0; row < column.Count(); ++row) count += !column.IsMissing(row);
    return count;
}

template <FormulaOperation better>
Value Best(const ResultColumn& column) {
    Value best;
    for (std::size_t row = 0; row < column.Count(); ++row) {
        if (!column.IsMissing(row)) best = better(best, column.At(row));
    }
    return best;
}

Value Average(const ResultColumn& column) {
    Value count = Count(column);
    return count == Value(std::int64_t{0}) ? Value() : Calculate<Division>(Sum(column), count);
}

template <class Meaning>
Meaning Find(std::initializer_list<std::pair<std::string_view, Meaning>> table, std::string_view name) {
    for (auto& [entry, meaning] : table) {
        if (platform::equalNoCase(entry, name)) return meaning;
    }
    return nullptr;
}

}  // namespace

// Longer signs stand before those that they begin with.
const std::vector<FormulaOperator> formulaOperators = {
    {"<>", 0, Comparison<true, false, true>},
    {"<=", 0, Comparison<true, true, false>},
    {">=", 0, Comparison<false, true, true>},
    {"<", 0, Comparison<true, false, false>},
    {">", 0, Comparison<false, false, true>},
    {"=", 0, Comparison<false, true, false>},
    {"&", 1, Join},
    {"+", 2, Calculate<Addition>},
    {"-", 2, Calculate<Subtraction>},
    {"*", 3, Calculate<Multiplication>},
    {"/", 3, Calculate<Division>},
};

FormulaAggregate formulaAggregate(std::string_view name) {
    return Find<FormulaAggregate>(
        {{"Sum", Sum}, {"Count", Count}, {"Min", Best<Smaller>}, {"Max", Best<Larger>}, {"Average", Average}},
        name);
}

FormulaMoment formulaMoment(std::string_view name) {
    auto today = [] {
        DateTime now = presentTime();
        return DateTime{now.year, now.month, now.day};
    };
    auto time = [] {
        DateTime now = presentTime();
        return DateTime{1899, 12, 30, now.hour, now.minute, now.second};
    };
    return Find<FormulaMoment>({{"Now", presentTime}, {"Today", today}, {"Time", time}}, name);
}

Value negated(const Value& value) {
    return Calculate<Subtraction>(std::int64_t{0}, value);
}

bool isTrue(const Value& value) {
    return !isMissing(value) && DoubleOf(NumberOf(value)) != 0;
}

}  // namespace mavik
