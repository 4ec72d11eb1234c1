#pragma once

#include <string>
#include <vector>

namespace reporting {

// The clauses of a SELECT statement. All conditions of one must hold.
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

// What stands behind a table in FROM to join another. Where that is optional, rows without a match stay.
std::string joinText(bool isOptional, const std::string& table, const std::string& condition);

// Rows from one SELECT or several. Databases don't agree on which of several set operators comes first, so a
// part that has one is made a table.
struct RowSet {
    std::string text{};
    bool isJoined = false;
    bool isNested = false;  // it has tables made of joined rows, whose columns need different names

    std::string AsOperand(const char* name) const {
        return isJoined ? "SELECT * FROM (\n" + text + "\n) " + name : text;
    }
};

RowSet joinRows(const RowSet& left, const char* rowsOperator, const RowSet& right);

}  // namespace reporting
