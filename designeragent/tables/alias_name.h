#pragma once

#include <map>
#include <string>

#include "reporting/databases/capabilities.h"
#include "reporting/universe/universe.h"

// What a user wants with a table that the structure has already.
struct AliasAnswer {
    enum class Wish { insert, skip, stop };
    Wish wish = Wish::stop;
    std::string alias{};  // to insert it under
};

// A free name for an alias of a table, without signs that the database doesn't take in names.
std::string proposeFitAlias(const reporting::Universe& universe,
                            const reporting::DatabaseCapabilities& databaseCan, const std::string& tableName);

// A name typed for an alias, as the database takes it. A UniverseError tells why none can be named so.
std::string checkAlias(const reporting::Universe& universe,
                       const reporting::DatabaseCapabilities& databaseCan, const std::string& typed);

// Gives tables a further alias each, and selects these.
void addAliases(reporting::Universe& universe, const std::map<reporting::ElementId, std::string>& aliases);
