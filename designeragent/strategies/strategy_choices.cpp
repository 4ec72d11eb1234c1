/*
 * Offers the strategies of a kind and keeps the universe's choice in its definition. An empty
 * field there stands for the default, which chosenStrategy turns into a name, and chooseStrategy
 * turns "None" back into an empty field.
 */
#include "designeragent/strategies/strategy_choices.h"

#include <algorithm>

#include "designeragent/joins/join_detection.h"

using namespace reporting;

static const std::string noStrategy = "None";

// A pointer to the member lets chosenStrategy read and chooseStrategy write the same field.
static std::string UniverseDefinition::*placeOf(StrategyKind kind) {
    if (kind == StrategyKind::objects) return &UniverseDefinition::objectStrategy;
    return kind == StrategyKind::joins ? &UniverseDefinition::joinStrategy
                                       : &UniverseDefinition::tableStrategy;
}

static std::vector<StrategyChoice> builtInChoices(StrategyKind kind) {
    if (kind == StrategyKind::objects)
        return {{noStrategy, "Classes and objects are made of tables and columns."}};
    if (kind == StrategyKind::tables) return {{noStrategy, "The database itself tells which tables it has."}};
    std::vector<StrategyChoice> choices;
    for (const JoinStrategyText& strategy : joinStrategies)
        choices.push_back({strategy.name, strategy.description});
    return choices;
}

std::vector<StrategyChoice> strategyChoices(StrategyKind kind, const UniverseDefinition& definition) {
    std::vector<StrategyChoice> choices = builtInChoices(kind);
    for (const Strategy& strategy : readStrategies()) {
        if (strategy.kind == kind) choices.push_back({strategy.name, strategy.description});
    }
    std::string chosen = chosenStrategy(kind, definition);
    // The chosen name is thus in the list even if no strategy here has it.
    if (std::ranges::find(choices, chosen, &StrategyChoice::name) == choices.end())
        choices.push_back({chosen, "This strategy isn't on this computer."});
    return choices;
}

std::string chosenStrategy(StrategyKind kind, const UniverseDefinition& definition) {
    const std::string& stored = definition.*placeOf(kind);
    if (!stored.empty()) return stored;
    return kind == StrategyKind::joins ? joinStrategies.front().name : noStrategy;
}

void chooseStrategy(StrategyKind kind, const std::string& name, UniverseDefinition& definition) {
    // Keeps an empty field empty if its default is chosen again: picking the first join strategy
    // then stores nothing. Once another was stored, picking the first one stores its name.
    if (name == chosenStrategy(kind, definition)) return;
    definition.*placeOf(kind) = kind != StrategyKind::joins && name == noStrategy ? "" : name;
}
