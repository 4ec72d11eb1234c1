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

// A result: a shown value, which several rows may share, or a formula of totals.
struct AskedResult {
    std::optional<std::size_t> shown{};  // index in AskedQuery::shown
    TotalsFormula formula{};
};

// What a query asks for, with the SQL that the universe has for it: shown values, totals and conditions.
// Throws a QueryError when the universe lacks something.
class AskedQuery {
public:
    AskedQuery(const Universe& usedUniverse, const Query& usedQuery);

    const Universe& universe;
    const Query& query;

    std::vector<AskedResult> results{};
    std::vector<std::string> shown{};  // SELECT texts of the results without totals
    std::vector<bool> isConstant{};    // for each of these: databases refuse to group by constants
    RowConditions shownConditions{};   // WHERE texts and tables of objects without totals
    Measures measures;
    bool hasTotals = false;  // otherwise measures have a value in each row

    std::vector<const ConditionNode*> onRows{}, onGroups{};  // for WHERE and HAVING
    std::map<std::size_t, TotalsFormula> comparedTotals{};   // by the indexes of their conditions

    std::vector<ElementId> tables{};             // all that the query names, in order
    std::map<ElementId, std::string> namedBy{};  // what needs each table, for errors: the condition "Paid"

private:
    void SortConditions(const ConditionNode& node);
    bool ComparesTotals(const ConditionNode& node) const;
    void ReadResults();
    void ReadConditions(const ConditionNode& node);
    void Use(const std::vector<ElementId>& usedTables, const std::string& name, bool isTotal);
    void RequireComputable(const MeasureGroup& group) const;

    std::set<ElementId> namedByTotals{};  // tables that no object without totals needs so far
};

}  // namespace reporting
