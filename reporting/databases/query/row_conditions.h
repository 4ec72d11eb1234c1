#pragma once

#include <string>
#include <vector>

#include "reporting/databases/query/queried_object.h"
#include "reporting/databases/query/query_conditions.h"
#include "reporting/databases/query/query_surroundings.h"

namespace reporting {

// Conditions that must all hold for a row, and the tables that they look at.
struct RowConditions {
    std::vector<std::string> texts{};
    std::vector<ElementId> tables{};
    bool mayHoldForNone = false;  // also where these tables have no row

    void Add(const RowConditions& others);
};

// The condition's comparison, with another expression for its object.
std::string comparisonText(const Universe& universe, const QueryCondition& condition,
                           const QueriedObject& object, const std::string& expression,
                           const QuerySurroundings& surroundings);

// Ways to fulfil a node. "A or B" is one condition when both look at the same tables. Else they are two ways,
// since a row that fulfils A needs no match in the tables of B. `known` are tables that are looked at anyway.
std::vector<RowConditions> waysToFulfil(const Universe& universe, const QueryConditions& conditions,
                                        const ConditionNode& node, const std::vector<ElementId>& known,
                                        const QuerySurroundings& surroundings);

// Each of the ways together with each of the others.
std::vector<RowConditions> combined(const std::vector<RowConditions>& ways,
                                    const std::vector<RowConditions>& others);

}  // namespace reporting
