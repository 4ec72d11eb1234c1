#include "reporting/databases/query/from_clause.h"

#include <algorithm>
#include <deque>

namespace mavik {

namespace {

// One join on the way through the tree.
struct Step {
    const FromJoin* join;
    std::size_t table;  // the new one
    bool isOptional;    // its rows may be missing
    bool keepsTable;    // all its rows stay, so those of the former tables may be missing
};

// The steps from a table to all others. Joins that keep the new table come last, since others would take rows
// away again.
std::vector<Step> StepsFrom(std::size_t start, const std::vector<FromJoin>& joins) {
    std::vector<Step> steps;
    std::deque<Step> next, last;
    auto enter = [&](std::size_t table, bool isOptional, const FromJoin* cameBy) {
        for (const FromJoin& join : joins) {
            if (&join == cameBy || (join.left != table && join.right != table)) continue;
            bool isLeft = join.left == table;
            bool newIsOptional = join.optional == (isLeft ? OptionalEnd::right : OptionalEnd::left);
            bool keepsNew = join.optional == (isLeft ? OptionalEnd::left : OptionalEnd::right);
            Step step{&join, isLeft ? join.right : join.left, !keepsNew && (isOptional || newIsOptional),
                      keepsNew};
            (keepsNew ? last : next).push_back(step);
        }
    };
    enter(start, false, nullptr);
    while (!next.empty() || !last.empty()) {
        std::deque<Step>& from = next.empty() ? last : next;
        Step step = from.front();
        from.pop_front();
        steps.push_back(step);
        enter(step.table, step.isOptional, step.join);
    }
    return steps;
}

std::ptrdiff_t TablesKept(const std::vector<Step>& steps) {
    return std::count_if(steps.begin(), steps.end(), [](const Step& step) { return step.keepsTable; });
}

}  // namespace

FromClause fromClause(const std::vector<FromTable>& tables, const std::vector<FromJoin>& joins) {
    if (tables.empty()) return {};
    std::size_t start = 0;
    std::vector<Step> steps = StepsFrom(start, joins);
    for (std::size_t table = 1; table < tables.size() && TablesKept(steps) > 0; ++table) {
        std::vector<Step> others = StepsFrom(table, joins);
        if (TablesKept(others) >= TablesKept(steps)) continue;
        start = table;
        steps = std::move(others);
    }
    FromClause from{tables[start].text, tables[start].restrictions};
    for (const Step& step : steps) {
        const FromTable& table = tables[step.table];
        std::string condition = step.join->condition;
        if (step.isOptional && !table.restrictions.empty()) {
            condition = '(' + condition + ')';
            for (const std::string& restriction : table.restrictions) condition += " AND " + restriction;
        } else {
            from.where.insert(from.where.end(), table.restrictions.begin(), table.restrictions.end());
        }
        const char* kind = step.keepsTable   ? "RIGHT OUTER JOIN "
                           : step.isOptional ? "LEFT OUTER JOIN "
                                             : "INNER JOIN ";
        from.text += "\n  " + (kind + table.text) + " ON " + condition;
    }
    return from;
}

}  // namespace mavik
