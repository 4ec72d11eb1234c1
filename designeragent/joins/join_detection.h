#pragma once

#include <array>
#include <string>
#include <vector>

#include "reporting/databases/connection.h"
#include "reporting/universe/universe.h"

// How joins between tables are found, as the parameters of a universe say.
enum class JoinStrategy { keys, foreignKeys, namesAlone, numbersAlone, none, external };

struct JoinStrategyText {
    JoinStrategy strategy;
    const char* name;  // kept in the universe
    const char* description;
};
extern const std::array<JoinStrategyText, 5> joinStrategies;  // the built-in ones

// The first when it names none, and `external` for the user's own ones.
JoinStrategy joinStrategyOf(const reporting::UniverseDefinition& definition);

// The joins that a universe lacks between these tables and all others, by its strategy, with the
// cardinalities that the database tells.
std::vector<reporting::JoinValues> detectJoins(const reporting::Universe& universe,
                                               reporting::Connection& connection,
                                               const std::vector<reporting::ElementId>& tables);

// Whether neither side finds a single row of the other one, so that rows come several times. Such joins are
// made only for who asks for them.
bool repeatsRows(const reporting::JoinValues& join);

// Those that the universe has by now, if only with an alias of their second table, or whose tables are gone.
void leaveOutKnownJoins(const reporting::Universe& universe, std::vector<reporting::JoinValues>& joins);

// Whether it refers to rows of its own table, as an employee's manager is an employee.
bool refersToOwnTable(const reporting::JoinValues& join);

// Brings them into the universe, whose tables may have other ids by now. A table that refers to itself gets
// an alias to be joined with.
reporting::Selection addJoins(reporting::Universe& universe,
                              const std::vector<reporting::JoinValues>& detected);
