/*
 * Builds the SQL text of joins from tables and their columns. buildJoinExpression first sees to it
 * that both sides have a column, then writes three columns as a range, and otherwise pairs columns
 * of equal names before it pairs the rest in their order. joinOfEqualColumns compares the columns
 * of two ends place by place, with equals signs alone.
 */
#include "designeragent/joins/join_expression.h"

#include <algorithm>
#include <utility>

#include "reporting/universe/sql_tables.h"

namespace {

std::string columnText(const reporting::Universe& universe, const JoinedColumns& side,
                       const std::string& column) {
    // The table must be in the universe, as the result of FindTable is used unchecked.
    return reporting::nameInSql(universe, **universe.FindTable(side.table), column);
}

// A side without columns takes the first column of the other side.
void fillEmptySide(JoinedColumns& empty, JoinedColumns& other) {
    if (!empty.columns.empty()) return;
    // The table comes along, so the join compares columns of one table. The other side needs two
    // columns, which the count in buildJoinExpression ensures.
    empty = {other.table, {other.columns.front()}};
    other.columns.erase(other.columns.begin());
}

std::string betweenText(const reporting::Universe& universe, const JoinedColumns& one,
                        const JoinedColumns& two) {
    return columnText(universe, one, one.columns[0]) + " between " +
           columnText(universe, two, two.columns[0]) + " and " + columnText(universe, two, two.columns[1]);
}

using ColumnPairs = std::vector<std::pair<std::string, std::string>>;

// Removes columns with equal names from both sides, and returns them in pairs.
ColumnPairs takeNamesakes(const reporting::Universe& universe, JoinedColumns& left, JoinedColumns& right) {
    ColumnPairs pairs;
    std::erase_if(left.columns, [&](const std::string& column) {
        auto namesake = std::ranges::find_if(
            right.columns, [&](const std::string& other) { return universe.IsSameName(column, other); });
        if (namesake == right.columns.end()) return false;
        // Comes before the erase, which makes the iterator invalid. The erase keeps a right column
        // from being paired twice.
        pairs.emplace_back(column, *namesake);
        right.columns.erase(namesake);
        return true;
    });
    return pairs;
}

}  // namespace

std::string buildJoinExpression(const reporting::Universe& universe, JoinedColumns left, JoinedColumns right,
                                std::string_view comparison) {
    std::size_t count = left.columns.size() + right.columns.size();
    if (count < 2) return "";
    fillEmptySide(left, right);
    fillEmptySide(right, left);
    // If a, b and c were all on the left, a has moved to the right by now, which gives "a between
    // b and c". The comparison isn't used here.
    if (count == 3)
        return left.columns.size() == 1 ? betweenText(universe, left, right)
                                        : betweenText(universe, right, left);

    // Taken before takeNamesakes, which may empty a side. With id, a and b against id, nothing is
    // left on the right after the pair of ids, so a and b are both compared with the right id.
    std::string lastLeft = left.columns.back(), lastRight = right.columns.back();
    ColumnPairs pairs = takeNamesakes(universe, left, right);
    if (!left.columns.empty()) lastLeft = left.columns.back();
    if (!right.columns.empty()) lastRight = right.columns.back();
    for (std::size_t i = 0; i < std::max(left.columns.size(), right.columns.size()); i++) {
        pairs.emplace_back(i < left.columns.size() ? left.columns[i] : lastLeft,
                           i < right.columns.size() ? right.columns[i] : lastRight);
    }
    std::string text;
    for (const auto& [one, other] : pairs) {
        text += (text.empty() ? "" : " and ") + columnText(universe, left, one);
        text.append(comparison).append(columnText(universe, right, other));
    }
    return text;
}

reporting::JoinValues joinOfEqualColumns(const reporting::Universe& universe,
                                         std::array<reporting::JoinEnd, 2> ends) {
    std::string text;
    auto add = [&](const reporting::JoinEnd& end, std::size_t column) {
        text += reporting::nameInSql(universe, **universe.Tables().Find(end.table), end.columns[column]);
    };
    // The second end needs at least as many columns as the first, in matching order.
    for (std::size_t column = 0; column < ends[0].columns.size(); ++column) {
        if (column > 0) text += " and ";
        add(ends[0], column);
        text += '=';
        add(ends[1], column);
    }
    return {.text = std::move(text), .ends = std::move(ends)};
}
