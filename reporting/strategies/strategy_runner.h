#pragma once

#include <string>
#include <vector>

#include "reporting/databases/catalogue.h"
#include "reporting/strategies/strategy.h"
#include "reporting/universe/business_elements.h"

namespace reporting {

struct StrategyTable {
    CatalogueTable table{};
    std::string label{};  // for people; empty: there is none
    std::vector<TableColumn> columns{};
};

// An object or condition that a strategy proposes.
struct Candidate {
    std::vector<std::string> classes{};  // that it stands in, the outermost first
    std::string classDescription{};      // of the innermost
    std::string table{};                 // that it needs, as SQL calls it
    bool isCondition = false;
    ObjectValues values{};  // a condition has no more than name, description and where; type other: not told
};

// Asks databases by the strategies of the user. Whatever fails throws a DatabaseError, also when the user has
// no strategy of this name.
class StrategyRunner {
public:
    std::vector<StrategyTable> Tables(const std::string& strategy, Connection& connection) const;
    std::vector<std::string> Joins(const std::string& strategy, Connection& connection) const;  // their texts
    std::vector<Candidate> Candidates(const std::string& strategy, Connection& connection) const;

private:
    const Strategy& Find(StrategyKind kind, const std::string& name) const;

    std::vector<Strategy> strategies = readStrategies();
};

}  // namespace reporting
