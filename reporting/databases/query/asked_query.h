#pragma once

#include <cstddef>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "reporting/databases/query/measures.h"
#include "reporting/databases/query/query.h"
#include "reporting/databases/query/row_conditions.h"

namespace reporting {

// A result: a value that rows share, or a formula of totals.
struct AskedResult {
    std::optional<std::size_t> shown{};  // its place among the shown values
    TotalsFormula formula{};
};

// What a query asks for, read from the universe: which values are shown, which totals there are, and what
// each condition restricts. Throws a QueryError when the universe lacks something.
class AskedQuery {
public:
    AskedQuery(const Universe& usedUniverse, const Query& usedQuery);

    const Universe& universe;
    const Query& query;

    std::vector<AskedResult> results{};
    std::vector<std::string> shown{};  // the texts of values that are no totals
    std::vector<bool> isConstant{};    // databases refuse to group by these
    RowConditions shownConditions{};   // the WHERE texts of their objects, and all their tables
    Measures measures;
    bool hasTotals = false;  // else measures have a value in each row

    std::vector<const ConditionNode*> onRows{}, onGroups{};
    std::map<std::size_t, TotalsFormula> comparedTotals{};  // by the places of their conditions

    std::vector<ElementId> tables{};             // all that the query names, in order
    std::map<ElementId, std::string> namedBy{};  // what needs a table first, as: the condition "Paid"

private:
    void SortConditions(const ConditionNode& node);
    bool ComparesTotals(const ConditionNode& node) const;
    void ReadResults();
    void ReadConditions(const ConditionNode& node);
    void Use(const std::vector<ElementId>& usedTables, const std::string& name, bool isTotal);
    void RequireComputable(const MeasureGroup& group) const;

    std::set<ElementId> isNamedByTotal{};
};

}  // namespace reporting
