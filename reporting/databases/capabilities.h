#pragma once

#include <array>
#include <string>

#include "reporting/databases/connection.h"
#include "reporting/universe/universe.h"

namespace reporting {

// What a database can do. All is taken for possible until it was asked.
struct DatabaseCapabilities {
    bool hasOuterJoins = true;
    bool hasOuterJoinsByAnyComparison = true;  // not only by "="
    SqlNames names{};
    bool hasQualifiers = true;  // names of tables are qualifier.owner.name
    bool hasOwners = true;
    std::array<bool, 3> knowsPeriods{true, true, true};  // the functions YEAR, QUARTER and MONTH
    std::string signsInNames{};                          // besides letters, digits and "_"

    // The first character that a plain name can't have; empty: there is none.
    std::string UnfitSignIn(const std::string& name) const;
};

SqlNames readSqlNames(Connection& connection);
// How the universe's names are written for the database that is asked: the marks are its own.
SqlNames namesFor(const Universe& universe, Connection& connection);

DatabaseCapabilities readCapabilities(Connection& connection);

// What the connection's own parameters say, before any database was asked: NO_DISTINCT, NO_OUTER_JOIN.
bool allowsDistinct(const UniverseDefinition& definition);
bool allowsOuterJoins(const UniverseDefinition& definition);

}  // namespace reporting
