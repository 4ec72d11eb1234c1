#pragma once

#include <array>
#include <string>

#include "reporting/databases/connection.h"
#include "reporting/universe/universe.h"

namespace reporting {

// What a database can do. The defaults are for databases that weren't asked yet.
struct DatabaseCapabilities {
    bool hasOuterJoins = true;
    bool hasOuterJoinsByAnyComparison = true;  // by other comparisons than "="
    SqlNames names{};
    bool hasQualifiers = true;  // table names have the form qualifier.owner.name
    bool hasOwners = true;
    std::array<bool, 3> knowsPeriods{true, true, true};  // has the functions YEAR, QUARTER and MONTH
    std::string specialCharacters{};                     // allowed in names, besides letters, digits and "_"

    // The first character that an unquoted name can't have; empty: all are allowed.
    std::string InvalidCharacterIn(const std::string& name) const;
};

SqlNames readSqlNames(Connection& connection);
// How SQL for this connection writes the universe's names: in the quotes of its database.
SqlNames namesFor(const Universe& universe, Connection& connection);

DatabaseCapabilities readCapabilities(Connection& connection);

// What the connection's parameters NO_DISTINCT and NO_OUTER_JOIN allow. The database isn't asked.
bool allowsDistinct(const UniverseDefinition& definition);
bool allowsOuterJoins(const UniverseDefinition& definition);

}  // namespace reporting
