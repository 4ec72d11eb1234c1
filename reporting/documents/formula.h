#pragma once

#include <cstddef>
#include <functional>
#include <optional>
#include <string_view>

#include "reporting/databases/result_column.h"
#include "reporting/documents/formula_error.h"

namespace reporting {

// A column that a formula names, and the row whose value it means.
struct FormulaCell {
    const ResultColumn* column;
    std::size_t row;
    bool isMeant = true;  // false: the rows of other data, of which none belongs to the one that is looked at
};

// Finds a column by the names of its data provider, which may be empty, and its own. Nothing: there is none.
using FormulaColumns =
    std::function<std::optional<FormulaCell>(std::string_view provider, std::string_view column)>;

// Computes with the columns of a document:
//
//     [Quantity] * 2 > 100
//     [Customers].[City] & ", " & "today"
//     Sum([Quantity]) / Count([Quantity])
//     [Quantity] > 5 And ([City] = "Porto" Or [City] = "Lyon")
//
// A name may have brackets in pairs, as [Revenue [EUR]] does; any other stands in quotation marks: ["a]b"].
// A comparison with "" holds for what is missing, too.
//
// Sum, Count, Min, Max and Average take all rows of a column that have a value, and are computed once: a
// formula may be used for as long as the rows stay the same. Today, Now and Time tell the clock. Both making
// and evaluating a formula may throw a FormulaError.
class Formula {
public:
    explicit Formula(std::string_view text);  // a leading "=" is left out

    Value Evaluate(const FormulaColumns& columns) const { return expression(columns); }
    bool IsTrue(const FormulaColumns& columns) const;  // a number other than 0, or a comparison that holds

private:
    std::function<Value(const FormulaColumns&)> expression;
};

// The places behind a text in quotation marks, in which two of them are one, and behind a column in brackets,
// which begin at the given place; npos: the end is missing.
std::size_t endOfQuoted(std::string_view formula, std::size_t start);
std::size_t endOfColumn(std::string_view formula, std::size_t start);

}  // namespace reporting
