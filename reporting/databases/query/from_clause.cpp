#include "reporting/databases/query/from_clause.h"

#include <algorithm>
#include <deque>
#include <set>

#include "reporting/databases/query/select_text.h"

namespace reporting {

namespace {

// A join, seen from one of its tables.
struct Step {
    const FromJoin* join;
    std::size_t table;    // the other table
    bool isOptional;      // the other table may have no matching row
    bool isFromOptional;  // the table that the step begins at may have none
};

class JoinedTables {
public:
    JoinedTables(const std::vector<FromTable>& allTables, const std::vector<FromJoin>& allJoins)
        : tables(allTables), joins(allJoins) {}

    // The first table of each group that inner joins connect, unless an outer join makes the group optional.
    std::vector<std::size_t> Starts() const {
        std::vector<std::size_t> starts;
        std::set<std::size_t> known;
        for (std::size_t table = 0; table < tables.size(); ++table) {
            if (known.contains(table)) continue;
            std::deque<std::size_t> open{table};
            bool isKept = true;
            while (!open.empty()) {
                std::size_t from = open.front();
                open.pop_front();
                if (!known.insert(from).second) continue;
                for (const Step& step : StepsFrom(from, nullptr)) {
                    isKept = isKept && !step.isFromOptional;
                    if (!step.isOptional && !step.isFromOptional) open.push_back(step.table);
                }
            }
            if (isKept) starts.push_back(table);
        }
        return starts;
    }

    // Joins all tables one after another. Only for a single start, from which all outer joins lead away.
    FromClause Chain(std::size_t start) const {
        FromClause from{tables[start].text, tables[start].restrictions, start};
        std::deque<Step> next;
        auto enter = [&](std::size_t table, bool isOptional, const FromJoin* cameBy) {
            for (Step step : StepsFrom(table, cameBy)) {
                step.isOptional = step.isOptional || isOptional;
                next.push_back(step);
            }
        };
        for (enter(start, false, nullptr); !next.empty(); next.pop_front()) {
            Step step = next.front();
            const FromTable& table = tables[step.table];
            if (!step.isOptional)
                from.where.insert(from.where.end(), table.restrictions.begin(), table.restrictions.end());
            from.text += "\n  " + TextOf(step, table.text, step.isOptional);
            enter(step.table, step.isOptional, step.join);
        }
        return from;
    }

    // A table with all tables behind it. Tables that keep their own rows restrict an optional table before
    // them, so the parentheses join these first.
    std::string Nested(std::size_t start, const FromJoin* cameBy, bool isBehindOptional) const {
        std::string text = tables[start].text;
        for (Step step : StepsFrom(start, cameBy)) {
            step.isOptional = !step.isFromOptional && (step.isOptional || isBehindOptional);
            std::string behind = Nested(step.table, step.join, step.isOptional);
            if (behind.size() > tables[step.table].text.size()) behind = '(' + behind + ')';
            text += "\n  " + TextOf(step, behind, true);
        }
        return text;
    }

private:
    std::vector<Step> StepsFrom(std::size_t table, const FromJoin* cameBy) const {
        std::vector<Step> steps;
        for (const FromJoin& join : joins) {
            if (&join == cameBy || (join.left != table && join.right != table)) continue;
            bool isLeft = join.left == table;
            OptionalEnd near = isLeft ? OptionalEnd::left : OptionalEnd::right;
            bool isOptional = join.optional != OptionalEnd::none && join.optional != near;
            steps.push_back({&join, isLeft ? join.right : join.left, isOptional, join.optional == near});
        }
        return steps;
    }

    std::string TextOf(const Step& step, const std::string& joined, bool isRestricted) const {
        std::string condition = step.join->condition;
        const std::vector<std::string>& restrictions = tables[step.table].restrictions;
        if (isRestricted && !restrictions.empty()) {
            condition = '(' + condition + ')';
            for (const std::string& restriction : restrictions) condition += " AND " + restriction;
        }
        return joinText(step.isOptional, joined, condition);
    }

    const std::vector<FromTable>& tables;
    const std::vector<FromJoin>& joins;
};

}  // namespace

std::vector<FromClause> fromClauses(const std::vector<FromTable>& tables,
                                    const std::vector<FromJoin>& joins) {
    if (tables.empty()) return {{}};
    JoinedTables joined(tables, joins);
    std::vector<std::size_t> starts = joined.Starts();
    if (starts.size() == 1) return {joined.Chain(starts.front())};
    std::vector<FromClause> clauses;
    for (std::size_t start : starts)
        clauses.push_back({joined.Nested(start, nullptr, false), tables[start].restrictions, start});
    return clauses;
}

}  // namespace reporting
