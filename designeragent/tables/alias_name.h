#pragma once

#include <map>
#include <string>

#include "reporting/databases/capabilities.h"
#include "reporting/universe/universe.h"

// The user's answer about a table that is inserted a second time.
struct AliasAnswer {
    enum class Choice { insert, skip, stop };
    Choice choice = Choice::stop;
    std::string alias{};  // the name to insert it under
};

// A free name for an alias of a table, without characters that the database refuses in names.
std::string proposeValidAlias(const reporting::Universe& universe,
                              const reporting::DatabaseCapabilities& databaseCan,
                              const std::string& tableName);

// Returns a typed alias in the letter case of the database. Throws a UniverseError if the name isn't allowed.
std::string checkAlias(const reporting::Universe& universe,
                       const reporting::DatabaseCapabilities& databaseCan, const std::string& typed);

// Adds an alias of each table under the given name, with the foreign keys of the table, and selects them.
void addAliases(reporting::Universe& universe, const std::map<reporting::ElementId, std::string>& aliases);
