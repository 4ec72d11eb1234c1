#pragma once

#include <map>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "reporting/databases/catalogue.h"
#include "reporting/universe/universe.h"

namespace reporting {

// All tables of a database with their columns, read at once, found by the names that universes have for them.
class DatabaseTables {
public:
    using Entry = std::pair<const CatalogueTable, std::vector<TableColumn>>;

    explicit DatabaseTables(Connection& connection);
    DatabaseTables(std::map<CatalogueTable, std::vector<TableColumn>> listed, Connection& connection);
    DatabaseTables(const DatabaseTables&) = delete;
    DatabaseTables& operator=(const DatabaseTables&) = delete;

    // With or without its owner. The name as written comes before one in other letter case, and a table of
    // the current schema before those of others. Null: none has it.
    const Entry* Find(std::string_view writtenName) const;
    // The same for a table of a universe; an alias has that of its table. One in other letter case isn't
    // taken when another table of the universe has just its name.
    const Entry* Find(const Universe& universe, const Table& table) const;
    // The one that a key refers to, which SQLite names in the letter case of the key's declaration.
    const Entry* Find(const CatalogueTable& referenced) const;

private:
    std::map<CatalogueTable, std::vector<TableColumn>> tables;
    std::unordered_multimap<std::string, const Entry*> byName;
    std::string currentSchema, currentQualifier;  // known when several tables have one name
};

}  // namespace reporting
