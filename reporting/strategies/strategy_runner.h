#pragma once

#include <string>
#include <vector>

#include "reporting/databases/catalogue.h"
#include "reporting/strategies/strategy.h"
#include "reporting/universe/business_elements.h"

namespace reporting {

struct StrategyTable {
    CatalogueTable table{};
    std::string label{};  // shown to users; may be empty
    std::vector<TableColumn> columns{};
};

// An object or condition that a strategy proposes.
struct Candidate {
    std::vector<std::string> classes{};  // its path in the class tree, from the outermost class
    std::string classDescription{};      // of the innermost
    std::string table{};                 // as SQL names it
    bool isCondition = false;
    ObjectValues values{};  // of a condition only name, description and where; type `other`: not given
};

// Runs the user's strategies. All functions throw a DatabaseError, also for an unknown strategy.
class StrategyRunner {
public:
    std::vector<StrategyTable> Tables(const std::string& strategy, Connection& connection) const;
    std::vector<std::string> Joins(const std::string& strategy, Connection& connection) const;  // join texts
    std::vector<Candidate> Candidates(const std::string& strategy, Connection& connection) const;

private:
    const Strategy& Find(StrategyKind kind, const std::string& name) const;

    std::vector<Strategy> strategies = readStrategies();
};

}  // namespace reporting
