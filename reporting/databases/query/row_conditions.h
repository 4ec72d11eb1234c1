#pragma once

#include <string>
#include <vector>

#include "reporting/databases/query/queried_object.h"
#include "reporting/databases/query/query_conditions.h"
#include "reporting/databases/query/query_surroundings.h"

namespace reporting {

// Conditions that must all hold for a row, and the tables that they name.
struct RowConditions {
    std::vector<std::string> texts{};
    std::vector<ElementId> tables{};
    bool mayHoldForNone = false;  // also where these tables have no row, as IS NULL may

    void Add(const RowConditions& others);
};

// The condition in SQL, with another expression in place of its object's SELECT text.
std::string conditionText(const Universe& universe, const QueryCondition& condition,
                          const QueriedObject& object, const std::string& expression,
                          const QuerySurroundings& surroundings);

// The alternative ways to fulfil a node. "A or B" is a single way when both name the same tables. Otherwise
// each is a way of its own, since a row that fulfils A needs no match in the tables of B. `known` are tables
// that the query joins anyway.
std::vector<RowConditions> waysToFulfil(const Universe& universe, const QueryConditions& conditions,
                                        const ConditionNode& node, const std::vector<ElementId>& known,
                                        const QuerySurroundings& surroundings);

// Each way combined with each of the others by AND.
std::vector<RowConditions> combined(const std::vector<RowConditions>& ways,
                                    const std::vector<RowConditions>& others);

}  // namespace reporting
