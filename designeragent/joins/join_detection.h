#pragma once

#include <array>
#include <string>
#include <vector>

#include "reporting/databases/connection.h"
#include "reporting/universe/universe.h"

// How joins between tables are found, as the parameters of a universe say.
enum class JoinStrategy {
    sameNames,
    foreignKeys,
    namesAlone,
    numbersAlone,
    none,
    external,
    namesOfKeys  // which users don't choose: each name leads to the one table that has it for its key
};

struct JoinStrategyText {
    JoinStrategy strategy;
    const char* name;  // kept in the universe
    const char* description;
};
extern const std::array<JoinStrategyText, 5> joinStrategies;  // the built-in ones

// The first when it names none, and `external` for the user's own ones.
JoinStrategy joinStrategyOf(const reporting::UniverseDefinition& definition);

struct JoinSearch {
    std::vector<reporting::ElementId> tables{};  // joined to each other and to all others
    JoinStrategy strategy = JoinStrategy::sameNames;
    bool asksForCardinalities = false;  // then joins of same names that tell nothing are left out
};

// The joins that a universe still lacks, in the order of its tables. It needs the connection for foreign keys
// and cardinalities alone.
std::vector<reporting::JoinValues> detectJoins(const reporting::Universe& universe,
                                               reporting::Connection& connection, const JoinSearch& search);

// The join of two tables that the names of their keys tell. Empty: they tell none.
std::string joinByNamesOfKeys(const reporting::Universe& universe, reporting::ElementId table,
                              reporting::ElementId other);

// As if the universe had all of the joins already: those of a key of several columns hold together.
void detectCardinalities(const reporting::Universe& universe, reporting::Connection& connection,
                         std::vector<reporting::JoinValues>& joins);

// Brings them into the universe, whose tables may have other ids by now. A table that refers to itself gets
// an alias to be joined with.
reporting::Selection addJoins(reporting::Universe& universe,
                              const std::vector<reporting::JoinValues>& detected);
