/*
 * Puts the clauses of a SELECT together in the order that SQL requires, leaving out empty ones,
 * and combines finished statements by set operators.
 */
#include "reporting/databases/query/select_text.h"

namespace reporting {

std::string listed(const std::vector<std::string>& texts, const char* separator) {
    std::string list;
    // The separator goes in front once the list has characters, so "a" and "b" give "a, b", and no
    // texts give "".
    for (const std::string& text : texts) list += (list.empty() ? "" : separator) + text;
    return list;
}

std::string joinText(bool isOptional, const std::string& table, const std::string& condition) {
    return (isOptional ? "LEFT OUTER JOIN " : "INNER JOIN ") + table + " ON " + condition;
}

std::string SelectText::Text() const {
    std::string text = (isDistinct ? "SELECT DISTINCT\n  " : "SELECT\n  ") + listed(columns, ",\n  ");
    if (!from.empty()) text += "\nFROM\n  " + from;
    if (!where.empty()) text += "\nWHERE\n  " + listed(where, "\n  AND ");
    if (!groupBy.empty()) text += "\nGROUP BY\n  " + listed(groupBy, ",\n  ");
    if (!having.empty()) text += "\nHAVING\n  " + listed(having, "\n  AND ");
    return text;
}

// The result counts as combined, so as an operand of the next operator it becomes a subquery, and
// that result is nested.
RowSet combineRows(const RowSet& left, const char* rowsOperator, const RowSet& right) {
    return {left.AsOperand("rows_before") + '\n' + rowsOperator + '\n' + right.AsOperand("rows_behind"), true,
            left.isCombined || right.isCombined};
}

}  // namespace reporting
