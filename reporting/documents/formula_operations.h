#pragma once

#include <string_view>
#include <vector>

#include "reporting/databases/result_column.h"

// What formulas can compute. A missing value makes results of arithmetic and comparisons missing.
namespace reporting {

using FormulaOperation = Value (*)(const Value& left, const Value& right);

struct FormulaOperator {
    std::string_view sign;  // or a word, in any letter case
    int rank;               // higher ones are computed first
    FormulaOperation operation;
};
extern const std::vector<FormulaOperator> formulaOperators;
constexpr int formulaRanks = 6;

// Names are found in any letter case; null: there is no such function.
using FormulaAggregate = Value (*)(const ResultColumn&);
using FormulaMoment = DateTime (*)();
FormulaAggregate formulaAggregate(std::string_view name);  // Sum, Count, Min, Max, Average
FormulaMoment formulaMoment(std::string_view name);        // Today, Now, Time

Value negated(const Value& value);
bool isTrue(const Value& value);  // a number other than 0

}  // namespace reporting
