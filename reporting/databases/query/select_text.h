#pragma once

#include <string>
#include <vector>

namespace reporting {

// The clauses of a SELECT statement. The conditions of a clause are combined by AND.
struct SelectText {
    bool isDistinct = false;
    std::vector<std::string> columns{};
    std::string from{};
    std::vector<std::string> where{};
    std::vector<std::string> groupBy{};
    std::vector<std::string> having{};

    std::string Text() const;
};

std::string listed(const std::vector<std::string>& texts, const char* separator);

// The JOIN clause that adds a table to FROM. An optional table keeps the rows that have no match in it.
std::string joinText(bool isOptional, const std::string& table, const std::string& condition);

// Rows of one SELECT, or of several combined by set operators. Databases differ in the precedence of these,
// so an operand that has one becomes a subquery.
struct RowSet {
    std::string text{};
    bool isCombined = false;
    bool isNested = false;  // a subquery has combined rows, so its columns need different names

    std::string AsOperand(const char* name) const {
        return isCombined ? "SELECT * FROM (\n" + text + "\n) " + name : text;
    }
};

RowSet combineRows(const RowSet& left, const char* rowsOperator, const RowSet& right);

}  // namespace reporting
