#pragma once

#include <cstddef>
#include <functional>
#include <optional>
#include <stdexcept>
#include <string_view>

#include "reporting/databases/result_column.h"

namespace reporting {

// The text tells the user what is wrong with a formula.
class FormulaError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// What the name of a column in a formula refers to.
struct FormulaCell {
    const ResultColumn* column;
    std::size_t row;
    bool isInRow = true;  // false: the column belongs to another data provider than the current row
};

// Finds a column by the name of its data provider, which may be empty, and its own name. Nothing: there is
// none.
using FormulaColumns =
    std::function<std::optional<FormulaCell>(std::string_view provider, std::string_view column)>;

// Computes with the columns of a document:
//
//     [Quantity] * 2 > 100
//     [Customers].[City] & ", " & "today"
//     Sum([Quantity]) / Count([Quantity])
//     [Quantity] > 5 And ([City] = "Porto" Or [City] = "Lyon")
//
// Names may have pairs of brackets, as [Revenue [EUR]]; names with other brackets are quoted: ["a]b"].
// Missing values are equal to "".
//
// Sum, Count, Min, Max and Average ignore missing values. They are computed once, so a formula is valid until
// the rows change. Today, Now and Time give the current date and time. The constructor and Evaluate throw a
// FormulaError.
class Formula {
public:
    explicit Formula(std::string_view text);  // may begin with "="

    Value Evaluate(const FormulaColumns& columns) const { return expression(columns); }
    bool IsTrue(const FormulaColumns& columns) const;  // as isTrue in formula_operations.h

private:
    std::function<Value(const FormulaColumns&)> expression;
};

// The position behind the string literal or the column in brackets that begins at `start`; npos: the end is
// missing. A quote within a string literal is written twice.
std::size_t endOfQuoted(std::string_view formula, std::size_t start);
std::size_t endOfColumn(std::string_view formula, std::size_t start);

}  // namespace reporting
