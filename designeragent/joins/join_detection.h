#pragma once

#include <array>
#include <vector>

#include "outside/mavik/data/connection.h"
#include "outside/mavik/universe/universe.h"

// How joins between tables are found, as the parameters of a universe name it.
enum class JoinStrategy { sameNames, foreignKeys, namesAlone, numbersAlone, none };

struct JoinStrategyText {
    JoinStrategy strategy;
    const char* name;  // kept in the universe
    const char* description;
};
extern const std::array<JoinStrategyText, 5> joinStrategies;

JoinStrategy joinStrategyOf(const mavik::UniverseDefinition& definition);  // the first when it names none

struct JoinSearch {
    std::vector<mavik::ElementId> tables{};  // joined to each other and to all others
    JoinStrategy strategy = JoinStrategy::sameNames;
    bool asksForCardinalities = false;  // then joins of same names that tell nothing are left out
};

// The joins that a universe still lacks, in the order of its tables. It needs the connection for foreign keys
// and cardinalities alone.
std::vector<mavik::JoinValues> detectJoins(const mavik::Universe& universe, mavik::Connection& connection,
                                           const JoinSearch& search);
