#pragma once

#include <string_view>
#include <vector>

#include "reporting/databases/result_column.h"

// The operators and functions of formulas. Arithmetic and comparisons with a missing value give a missing
// value.
namespace reporting {

using FormulaOperation = Value (*)(const Value& left, const Value& right);

struct FormulaOperator {
    std::string_view sign;  // or a word, case-insensitive
    int rank;               // precedence: higher ones are computed first
    FormulaOperation operation;
};
extern const std::vector<FormulaOperator> formulaOperators;
constexpr int formulaRanks = 6;

// Case-insensitive; null: there is no such function.
using FormulaAggregate = Value (*)(const ResultColumn&);
using FormulaMoment = DateTime (*)();
FormulaAggregate formulaAggregate(std::string_view name);  // Sum, Count, Min, Max, Average
FormulaMoment formulaMoment(std::string_view name);        // Today, Now, Time

Value negated(const Value& value);
bool isTrue(const Value& value);  // a number other than 0

}  // namespace reporting
