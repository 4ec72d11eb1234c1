#pragma once

#include <string>
#include <vector>

#include "reporting/strategies/strategy.h"
#include "reporting/universe/universe_definition.h"

// A strategy as users see it.
struct StrategyChoice {
    std::string name, description;
};

// The built-in strategies of the kind, the user's own ones, and the one that the universe names, which may
// not be here.
std::vector<StrategyChoice> strategyChoices(reporting::StrategyKind kind,
                                            const reporting::UniverseDefinition& definition);

// The name of the one that the universe uses.
std::string chosenStrategy(reporting::StrategyKind kind, const reporting::UniverseDefinition& definition);
void chooseStrategy(reporting::StrategyKind kind, const std::string& name,
                    reporting::UniverseDefinition& definition);
