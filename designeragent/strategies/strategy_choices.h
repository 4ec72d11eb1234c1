#pragma once

#include <string>
#include <vector>

#include "reporting/strategies/strategy.h"
#include "reporting/universe/universe_definition.h"

// A strategy as users see it.
struct StrategyChoice {
    std::string name, description;
};

// The built-in strategies of a kind, the user's own, and the universe's, which may be missing on this
// computer.
std::vector<StrategyChoice> strategyChoices(reporting::StrategyKind kind,
                                            const reporting::UniverseDefinition& definition);

// The name of the universe's strategy.
std::string chosenStrategy(reporting::StrategyKind kind, const reporting::UniverseDefinition& definition);
void chooseStrategy(reporting::StrategyKind kind, const std::string& name,
                    reporting::UniverseDefinition& definition);
