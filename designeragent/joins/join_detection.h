#pragma once

#include <array>
#include <string>
#include <vector>

#include "reporting/databases/connection.h"
#include "reporting/universe/universe.h"

// How a universe finds joins between its tables.
enum class JoinStrategy { keys, foreignKeys, namesAlone, numbersAlone, none, external };

struct JoinStrategyText {
    JoinStrategy strategy;
    const char* name;  // kept in the universe
    const char* description;
};
extern const std::array<JoinStrategyText, 5> joinStrategies;  // the built-in ones

// The strategy that a universe names: by default the first one, and "external" for the user's own.
JoinStrategy joinStrategyOf(const reporting::UniverseDefinition& definition);

// The joins that a universe lacks between these tables and all others, found by its strategy, with the
// cardinalities of the database.
std::vector<reporting::JoinValues> detectJoins(const reporting::Universe& universe,
                                               reporting::Connection& connection,
                                               const std::vector<reporting::ElementId>& tables);

// Whether a join is many to many, so that queries repeat rows. Such joins are added only when a user chooses
// them.
bool repeatsRows(const reporting::JoinValues& join);

// Leaves out joins whose tables are gone, and joins that the universe has already, even if with an alias of
// their second table.
void leaveOutKnownJoins(const reporting::Universe& universe, std::vector<reporting::JoinValues>& joins);

// Whether a join refers to rows of its own table, as an employee's manager is an employee.
bool refersToOwnTable(const reporting::JoinValues& join);

// Adds joins, whose tables may have other ids by now. A table that refers to itself is joined with a new
// alias.
reporting::Selection addJoins(reporting::Universe& universe,
                              const std::vector<reporting::JoinValues>& detected);
